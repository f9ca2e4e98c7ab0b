namespace Rollendra.Game.Shell;

/// <summary>An entry of a leaderboard.</summary>
/// <param name="Rank">1 is the best.</param>
/// <param name="Total">Number of entries in the leaderboard, or <see cref="UnknownTotal"/>.</param>
/// <param name="Time">In seconds.</param>
/// <param name="IsMe">Whether this is the entry of the player who is signed in.</param>
public sealed record Score(int Rank, int Total, string Name, float Time, bool IsMe)
{
    public const int UnknownTotal = -1;
}
