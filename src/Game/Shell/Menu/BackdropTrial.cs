namespace Rollendra.Game.Shell;

/// <summary>Measures the frame times of a custom level that runs behind the main menu, to decide whether it runs smoothly there.</summary>
/// <param name="RemainingSeconds">The trial ends when this is 0. Smooth frames shorten it by their duration, slow frames extend it.</param>
/// <param name="HadFirstFrame">The level's first frame isn't measured, because it includes loading time.</param>
internal readonly record struct BackdropTrial(double RemainingSeconds, bool HadFirstFrame = false)
{
    public static readonly BackdropTrial Begun = new(1);
    public static readonly BackdropTrial Passed = new(0, HadFirstFrame: true);

    /// <summary>Frames with more processor time than this are slow, in seconds. The menu would be unusable with them.</summary>
    private const double SlowFrameSeconds = 0.8;

    /// <summary>
    /// If slow frames extend the trial beyond this, the level has failed. On a slow machine, the few slow frames after loading don't reach
    /// this value.
    /// </summary>
    private const double MaxRemainingSeconds = 8;

    /// <summary>Maximum number of seconds by which one frame extends the trial. A single slow frame must not be enough to fail.</summary>
    private const double MaxExtension = 4;

    public enum Verdict { Fine, OnTrial, GivenUp }

    public Verdict Judgement => RemainingSeconds switch
    {
        > MaxRemainingSeconds => Verdict.GivenUp,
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

        var isSlow = workSeconds > SlowFrameSeconds;
        var change = isSlow ? Math.Min(workSeconds, MaxExtension) : -seconds;
        return this with { RemainingSeconds = Math.Max(0, RemainingSeconds + change) };
    }
}
