namespace Rollendra.Game.Core;

/// <summary>A lower and an upper bound. The lower one isn't guaranteed to be smaller.</summary>
public class FloatRange(float lowerBound, float upperBound) : ICopyable
{
    public float LowerBound { get; set; } = lowerBound;

    public float UpperBound { get; set; } = upperBound;

    public object Copy() => new FloatRange(LowerBound, UpperBound);
}
