namespace Rollendra.Game.Shell;

/// <summary>Judges one of the user's levels by the frames that it has taken behind the menu.</summary>
/// <param name="Owed">How many seconds of smooth frames it still owes.</param>
/// <param name="HasRun">The first frame in which it stands there also holds what its loading took.</param>
internal readonly record struct BackdropTrial(double Owed, bool HasRun = false)
{
    public static readonly BackdropTrial Begun = new(1);
    public static readonly BackdropTrial Passed = new(0, HasRun: true);

    /// <summary>With so many seconds of work for each frame the menu can't be used, on whichever machine.</summary>
    private const double SlowFrame = 0.8;

    /// <summary>So much more time in slow frames than in others is a crawl. A slow machine's first frames don't add up to it.</summary>
    private const double Crawl = 8;

    /// <summary>No frame counts for more, since one alone is no crawl.</summary>
    private const double LongestFrame = 4;

    public enum Verdict { Fine, OnTrial, GivenUp }

    public Verdict Judgement => Owed > Crawl ? Verdict.GivenUp : Owed > 0 ? Verdict.OnTrial : Verdict.Fine;

    /// <param name="took">In seconds.</param>
    /// <param name="worked">What the program itself had to do in that time. The rest is no fault of the level.</param>
    public BackdropTrial After(double took, double worked, bool loaded)
    {
        if (!loaded || !HasRun) return this with { HasRun = loaded };
        return this with { Owed = Math.Max(0, Owed + (worked > SlowFrame ? Math.Min(worked, LongestFrame) : -took)) };
    }
}
