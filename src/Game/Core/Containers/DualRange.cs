namespace Rollendra.Game.Core;

/// <summary>Two chosen values and the limits between which they were chosen.</summary>
public struct DualRange(float min, float max, float lower, float upper)
{
    public float Min = min;
    public float Max = max;
    public float Lower = lower;
    public float Upper = upper;
}
