namespace Rollendra.Engine.App;

/// <summary>
/// A budget for a piece of work. It counts steps instead of time, so that the work ends at the same point on every machine.
/// </summary>
public sealed class Allowance(long limit)
{
    public long Spent { get; private set; }

    public bool IsUsedUp => Spent > limit;

    /// <summary>Adds steps. Returns false if the budget is exceeded.</summary>
    public bool Spend(long steps)
    {
        Spent += steps;
        return !IsUsedUp;
    }
}
