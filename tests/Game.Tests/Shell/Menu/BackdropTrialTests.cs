/*
 * Feeds made-up frames to BackdropTrial and checks which verdict it reaches. AfterFrame returns
 * the next state, so each test carries the result on into the next call. Load brings a trial past
 * the slow loading first, and the theory then adds the frames of its case.
 */
using Rollendra.Game.Shell;
using Xunit;

namespace Rollendra.Game.Tests.Shell.Menu;

public sealed class BackdropTrialTests
{
    /// <summary>After loading a level, each frame lasts <c>took</c> seconds, and the game itself works for <c>worked</c> of them.</summary>
    [Theory]
    [InlineData("smooth, but not for long", 59, 1 / 60f, 1 / 60f, "OnTrial")]
    [InlineData("smooth", 61, 1 / 60f, 1 / 60f, "Fine")]
    [InlineData("slow machine", 3, 0.7f, 0.7f, "Fine")]
    [InlineData("busy machine", 30, 2f, 0.5f, "Fine")]
    [InlineData("computer slept", 1, 3600f, 0.1f, "Fine")]
    [InlineData("one long frame", 1, 60f, 60f, "OnTrial")]
    [InlineData("hesitating start", 6, 1f, 1f, "OnTrial")]
    [InlineData("crawl", 8, 1f, 1f, "GivenUp")]
    [InlineData("long standstills", 2, 60f, 60f, "GivenUp")]
    public void A_level_is_judged_by_its_own_work(string description, int frames, float took, float worked, string verdict)
    {
        // Starts behind the loading, so the frames of a case are the first that count.
        var trial = Load(BackdropTrial.Begun);
        for (var i = 0; i < frames; i++) trial = trial.AfterFrame(took, worked, isLoaded: true);
        // The description stands on both sides, so a failure names its case.
        Assert.Equal((description, verdict), (description, $"{trial.Judgement}"));
    }

    [Fact]
    public void A_long_frame_puts_a_level_on_trial_again_until_it_runs_smoothly()
    {
        var trial = BackdropTrial.Passed.AfterFrame(5, 5, isLoaded: true);
        Assert.Equal(BackdropTrial.Verdict.OnTrial, trial.Judgement);
        // Five frames of 1 s with 0.1 s of work each are smooth enough to end the trial.
        for (var i = 0; i < 5; i++) trial = trial.AfterFrame(1, 0.1, isLoaded: true);
        Assert.Equal(BackdropTrial.Verdict.Fine, trial.Judgement);
    }

    /// <summary>Returns the trial after the level was loaded slowly, which doesn't count against it.</summary>
    private static BackdropTrial Load(BackdropTrial trial)
    {
        // These 100 s of work would end in GivenUp if they counted, since eight such frames do
        // after loading.
        for (var i = 0; i < 100; i++) trial = trial.AfterFrame(1, 1, isLoaded: false);
        trial = trial.AfterFrame(20, 20, isLoaded: true);
        Assert.Equal(BackdropTrial.Verdict.OnTrial, trial.Judgement);
        return trial;
    }
}
