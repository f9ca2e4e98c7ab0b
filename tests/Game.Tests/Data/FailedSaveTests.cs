/*
 * Makes saving fail during a race and checks that the result still reaches the disk. The save is
 * blocked by a folder that has the name of its temporary file. Once that is removed, the result is
 * stored either by the next regular save or when the run is disposed, and a second run on the same
 * data must find it.
 */
using Rollendra.Game.Data;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Tests.Play;
using Rollendra.Game.Tests.Race;
using Xunit;

namespace Rollendra.Game.Tests.Data;

public sealed class FailedSaveTests : IDisposable
{
    private readonly TemporaryFolder temp = new();

    public void Dispose() => temp.Dispose();

    /// <summary>Every save writes this file first, which fails if there is a folder with its name.</summary>
    private string TemporaryFile => temp[$"Saves/save.json.enc.{Environment.ProcessId}.new"];

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_failed_save_is_repeated_later_or_at_the_end_of_the_program(bool playsOn)
    {
        LoggedErrors.Expect("save.json.enc");
        temp.WithYard(Yard.Start, Yard.Finish);
        // The block ends before the next run is loaded, because disposing is the last chance to
        // save when nobody plays on.
        using (var run = new LevelRun(temp.Path, Yard.Level))
        {
            var progress = Context.Instance.GameProgressManager.GameProgress;
            Directory.CreateDirectory(TemporaryFile); // Now saving fails.
            Assert.NotNull(run.RaceToFinish(maxSeconds: 10, points: [new(0, 0), new(0, 13)]));
            run.Host.Step(1);
            Assert.True(new User(run.Host).Sees("PROGRESS NOT SAVED"));

            Directory.Delete(TemporaryFile);

            // The game saves again every 10 seconds.
            if (playsOn) Assert.True(run.Host.StepUntil(() => progress.SaveError == null, 11));
        }

        using var next = LevelRun.LoadUntilCountdown(temp.Path, Yard.Level);
        Assert.NotNull(Context.Instance.GameProgressManager.Current!.GetLevelResult("Yard")!.PersonalBest);
    }
}
