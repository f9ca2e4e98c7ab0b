namespace Rollendra.Game.Shell;

/// <summary>Judges one of the user's levels by how long its frames take behind the menu.</summary>
/// <param name="Owed">How many seconds of smooth frames the level still has to show.</param>
/// <param name="HasRun">Whether the level has had its first frame, which isn't judged because it includes loading time.</param>
internal readonly record struct BackdropTrial(double Owed, bool HasRun = false)
{
    public static readonly BackdropTrial Begun = new(1);
    public static readonly BackdropTrial Passed = new(0, HasRun: true);

    /// <summary>In seconds. If a frame takes more work than this, the menu can't be used, however slow or fast the machine is.</summary>
    private const double SlowFrame = 0.8;

    /// <summary>
    /// A level is given up when slow frames have taken this many seconds more than smooth ones. A slow machine's first frames don't add up
    /// to that.
    /// </summary>
    private const double Crawl = 8;

    /// <summary>A frame never counts for more seconds than this, so that a single one can't make the game give the level up.</summary>
    private const double LongestFrame = 4;

    public enum Verdict { Fine, OnTrial, GivenUp }

    public Verdict Judgement => Owed > Crawl ? Verdict.GivenUp : Owed > 0 ? Verdict.OnTrial : Verdict.Fine;

    /// <param name="took">In seconds.</param>
    /// <param name="worked">How much of that time the program itself worked. The level isn't to blame for the rest.</param>
    public BackdropTrial After(double took, double worked, bool loaded)
    {
        if (!loaded || !HasRun) return this with { HasRun = loaded };
        return this with { Owed = Math.Max(0, Owed + (worked > SlowFrame ? Math.Min(worked, LongestFrame) : -took)) };
    }
}
