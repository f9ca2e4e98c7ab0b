namespace Rollendra.Game.Shell;

/// <summary>An entry of a leaderboard.</summary>
/// <param name="Rank">1 is the best.</param>
/// <param name="Total">How many entries the board has, if that is known.</param>
/// <param name="Time">In seconds.</param>
/// <param name="IsMe">Whether the entry is that of the player who is signed in.</param>
public sealed record Score(int Rank, int Total, string Name, float Time, bool IsMe)
{
    public const int UnknownTotal = -1;
}
