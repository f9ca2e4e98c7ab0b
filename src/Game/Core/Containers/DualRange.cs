namespace Rollendra.Game.Core;

/// <summary>A selected range, from Lower to Upper, and its limits Min and Max.</summary>
public struct DualRange(float min, float max, float lower, float upper)
{
    public float Min = min;
    public float Max = max;
    public float Lower = lower;
    public float Upper = upper;
}
