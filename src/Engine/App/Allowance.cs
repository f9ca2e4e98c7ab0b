namespace Rollendra.Engine.App;

/// <summary>How much a piece of work may still do. It counts steps, not time, so that it ends at the same place on every machine.</summary>
public sealed class Allowance(long steps)
{
    public long Spent { get; private set; }

    public bool IsUsedUp => Spent > steps;

    /// <summary>False when these steps are beyond it; so are all later ones.</summary>
    public bool Spend(long more) => (Spent += more) <= steps;
}
