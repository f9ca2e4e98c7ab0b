namespace Rollendra.Game.Core;

/// <summary>The limits of a numeric field.</summary>
public class Range(float min, float max)
{
    public float Min = min;
    public float Max = max;
}
