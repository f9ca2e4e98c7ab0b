namespace Rollendra.Engine.App;

/// <summary>How much a piece of work may still do. It counts steps, not time, so that it ends at the same point on every machine.</summary>
public sealed class Allowance(long limit)
{
    public long Spent { get; private set; }

    public bool IsUsedUp => Spent > limit;

    /// <summary>Returns false if these steps exceed the allowance, and from then on always.</summary>
    public bool Spend(long steps)
    {
        Spent += steps;
        return !IsUsedUp;
    }
}
