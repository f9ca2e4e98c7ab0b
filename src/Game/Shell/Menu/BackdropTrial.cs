namespace Rollendra.Game.Shell;

/// <summary>Judges one of the user's levels by how long its frames take behind the menu.</summary>
/// <param name="SmoothSecondsLeft">How many seconds of smooth frames the level still has to show.</param>
/// <param name="HasRun">Whether the level has had its first frame, which isn't judged because it includes loading time.</param>
internal readonly record struct BackdropTrial(double SmoothSecondsLeft, bool HasRun = false)
{
    public static readonly BackdropTrial Begun = new(1);
    public static readonly BackdropTrial Passed = new(0, HasRun: true);

    /// <summary>In seconds. If a frame takes more work than this, the menu can't be used, however slow or fast the machine is.</summary>
    private const double SlowFrame = 0.8;

    /// <summary>
    /// A level is given up when slow frames have taken this many seconds more than smooth ones. A slow machine's first frames don't add up
    /// to that.
    /// </summary>
    private const double GivenUpAbove = 8;

    /// <summary>A frame never counts for more seconds than this, so that a single one can't make the game give the level up.</summary>
    private const double MaxFrameTime = 4;

    public enum Verdict { Fine, OnTrial, GivenUp }

    public Verdict Judgement => SmoothSecondsLeft switch
    {
        > GivenUpAbove => Verdict.GivenUp,
        > 0 => Verdict.OnTrial,
        _ => Verdict.Fine,
    };

    /// <summary>Returns the trial as it stands after one more frame.</summary>
    /// <param name="seconds">How long the frame took.</param>
    /// <param name="workSeconds">How much of that time the program itself worked. The level isn't to blame for the rest.</param>
    public BackdropTrial AfterFrame(double seconds, double workSeconds, bool isLoaded)
    {
        var isJudged = isLoaded && HasRun;
        if (!isJudged) return this with { HasRun = isLoaded };

        var isSlow = workSeconds > SlowFrame;
        var change = isSlow ? Math.Min(workSeconds, MaxFrameTime) : -seconds;
        return this with { SmoothSecondsLeft = Math.Max(0, SmoothSecondsLeft + change) };
    }
}
