namespace Rollendra.Game.Shell;

/// <summary>A cancellation token for leaderboard queries.</summary>
public sealed class Cancellation
{
    /// <summary>Set to false to cancel the query.</summary>
    public bool Active = true;
}
