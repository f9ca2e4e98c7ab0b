namespace Rollendra.Game.Core;

/// <summary>A range that somebody chose, from Lower to Upper, and the limits for both.</summary>
public struct DualRange(float min, float max, float lower, float upper)
{
    public float Min = min;
    public float Max = max;
    public float Lower = lower;
    public float Upper = upper;
}
