/*
 * Drives the debug console as a user would, by keys and by the text on its buttons, and checks the
 * effect on the race and the exported progress. Each test calls Open first, which starts the race
 * with the given switches and presses the shortcut; run and user are null until then.
 */
using Newtonsoft.Json.Linq;
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Data;
using Rollendra.Game.Objects;
using Rollendra.Game.Shell;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Tests.Play;
using Rollendra.Game.Tests.Race;
using Xunit;
using Timer = Rollendra.Game.Race.Timer;

namespace Rollendra.Game.Tests.Shell;

public sealed class DebugConsoleTests : IDisposable
{
    private readonly TemporaryFolder data = new TemporaryFolder().WithYard(Yard.Start, Yard.Finish);
    private LevelRun run = null!;
    private User user = null!;

    public void Dispose()
    {
        run.Dispose();
        data.Dispose();
    }

    [Fact]
    public void Players_have_no_console()
    {
        Open();
        Assert.Null(SceneManager.Find<DebugConsole>());
    }

    [Fact]
    public void The_console_changes_the_clock_moves_the_ball_and_finishes_the_race()
    {
        Open("--console");
        var clock = run.Race.GetComponent<Timer>()!;
        user.Click("-10");
        // 50 less 10 leaves 40, and the tolerance allows for up to a second that has already
        // passed.
        Assert.Equal(39.5f, clock.Time, 0.5f); // of 50 seconds

        user.Click("P1 Unbreakable [OFF]");
        Assert.True(run.Ball.GetComponent<BreakableBall>()!.Unbreakable);

        var target = new Vector3(5, 0, 3);
        user.Click("TELEPORT NONE");
        user.Find("TELEPORT P1");
        // Viewport coordinates go from 0 to 1 across the picture, so they are multiplied by the
        // screen's size to get the pixel to click.
        var position = Camera.Main!.WorldToViewportPoint(target);
        user.ClickAt(new Vector2(position.x * Screen.Width, position.y * Screen.Height));
        // Leaves room for the marble's centre, which lies above the ground.
        Assert.InRange(Vector3.Distance(target, run.Ball.Transform.Position), 0, 0.6f);

        user.Click("FINISH - P1");
        user.Find("RACE TIME");
        user.Click("HIDE UI");
        Assert.False(user.Sees("RACE TIME"));
        user.Click("SHOW UI");
        user.Find("RACE TIME");
    }

    [Fact]
    public void The_console_unlocks_everything_and_exports_the_progress()
    {
        Open("--console");
        user.Click("UNLOCKALL");
        user.Click("EXPORT PROGRESS");

        // Levels are unlocked by a time that is too slow for any medal.
        var export = JObject.Parse(File.ReadAllText(data["ProgressExport.json"]));
        var result = export.SelectToken("CampainProgress.Mine.ChapterResults.One.Levels.Garden")!;
        Assert.Equal("""{"Time":999.0,"Bonus":null,"PersonalBest":null}""", result.ToString(Newtonsoft.Json.Formatting.None));
        Assert.All(Context.Instance.SkinManager.Skins, skin => Assert.True(Context.Instance.SkinManager.HasSkin(skin.Name)));

        // The stored 999 seconds must not get in the way of a real finish.
        user.Click("FINISH - P1");
        user.Find("RACE TIME");
    }

    private void Open(params string[] switches)
    {
        run = new LevelRun(data.Path, Yard.Level, switches);
        user = new User(run.Host);
        // The same shortcut with the right-hand keys must not open the console; only then are the
        // left-hand ones tried.
        user.Press(KeyCode.RightControl, KeyCode.RightShift, KeyCode.D);
        Assert.False(user.Sees("UNLOCKALL"));
        user.Press(KeyCode.LeftControl, KeyCode.LeftShift, KeyCode.D);
    }
}
