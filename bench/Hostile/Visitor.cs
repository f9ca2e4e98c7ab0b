using System.Diagnostics;

namespace Rollendra.Bench;

/// <summary>Lets a case act in the running game, while the referee measures each frame.</summary>
/// <param name="Step">Plays a frame.</param>
/// <param name="Look">Draws the world.</param>
internal sealed record Visitor(string Data, Action Step, Action Look)
{
    private static readonly TimeSpan patience = TimeSpan.FromSeconds(30);

    public void Until(Func<bool> condition)
    {
        for (var watch = Stopwatch.StartNew(); !condition(); Thread.Sleep(1))
        {
            if (watch.Elapsed > patience) throw new TimeoutException("The game is stuck.");
            Step();
        }
    }
}
