namespace Rollendra.Game.Shell;

/// <summary>Tells a query whether its answer is still wanted.</summary>
public sealed class Cancellation
{
    public bool Active = true;
}
