namespace Rollendra.Game.Shell;

/// <summary>Measures the frame times of a custom level that runs behind the main menu, to decide whether it runs smoothly there.</summary>
/// <param name="SecondsToPass">Seconds of smooth frames that the level still needs to pass the trial. Slow frames add to it.</param>
/// <param name="HadFirstFrame">The level's first frame isn't measured, because it includes loading time.</param>
internal readonly record struct BackdropTrial(double SecondsToPass, bool HadFirstFrame = false)
{
    public static readonly BackdropTrial Begun = new(1);
    public static readonly BackdropTrial Passed = new(0, HadFirstFrame: true);

    /// <summary>A frame with more work than this is slow, in seconds. The menu would be unusable with such frames.</summary>
    private const double SlowFrame = 0.8;

    /// <summary>
    /// The level is given up if it needs more seconds than this to pass. On a slow machine, the slow frames after loading don't add up to
    /// this value.
    /// </summary>
    private const double GivenUpAbove = 8;

    /// <summary>No frame adds more seconds than this, so that a single slow frame isn't enough to give up the level.</summary>
    private const double MaxFrameTime = 4;

    public enum Verdict { Fine, OnTrial, GivenUp }

    public Verdict Judgement => SecondsToPass switch
    {
        > GivenUpAbove => Verdict.GivenUp,
        > 0 => Verdict.OnTrial,
        _ => Verdict.Fine,
    };

    /// <summary>Returns the state of the trial after another frame.</summary>
    /// <param name="seconds">Duration of the frame.</param>
    /// <param name="workSeconds">Processor time that the game used in this frame. The level can't be the cause of other delays.</param>
    public BackdropTrial AfterFrame(double seconds, double workSeconds, bool isLoaded)
    {
        var isMeasured = isLoaded && HadFirstFrame;
        if (!isMeasured) return this with { HadFirstFrame = isLoaded };

        // Slow frames increase the time that the level needs to pass. Smooth frames reduce it.
        var isSlow = workSeconds > SlowFrame;
        var change = isSlow ? Math.Min(workSeconds, MaxFrameTime) : -seconds;
        return this with { SecondsToPass = Math.Max(0, SecondsToPass + change) };
    }
}
