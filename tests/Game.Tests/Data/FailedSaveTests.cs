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

    /// <summary>A folder at the path of the save's temporary file, which makes every attempt to save fail.</summary>
    private string Obstacle => temp[$"Saves/save.json.enc.{Environment.ProcessId}.new"];

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_best_time_that_could_not_be_saved_is_saved_later_or_when_the_program_ends(bool playsOn)
    {
        LoggedErrors.Expect("save.json.enc");
        temp.WithYard(Yard.Start, Yard.Finish);
        using (var run = new LevelRun(temp.Path, Yard.Level))
        {
            var progress = Context.Instance.GameProgressManager.GameProgress;
            Directory.CreateDirectory(Obstacle);
            Assert.NotNull(run.Finish(10, [new(0, 0), new(0, 13)]));
            run.Host.Step(1);
            Assert.True(new User(run.Host).Sees("PROGRESS NOT SAVED"));

            Directory.Delete(Obstacle);
            if (playsOn) Assert.True(run.Host.StepUntil(() => progress.SaveError == null, 11));
        }

        using var next = LevelRun.Load(temp.Path, Yard.Level);
        Assert.NotNull(Context.Instance.GameProgressManager.Current!.GetLevelResult("Yard")!.PersonalBest);
    }
}
