/*
 * Goes through the game as a beginner sees it: the question about the input device, the hints on
 * steering and bonus time, and the congratulation at the end of a campaign. Start runs the program
 * from its first scene with guidance left on, and User then clicks, presses keys and looks for
 * texts. The settings are static and are also stored in the temporary data folder, so a second run
 * in one test sees what the first one saved.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Input;
using Rollendra.Game.Race;
using Rollendra.Game.Scenes;
using Rollendra.Game.Shell;
using Rollendra.Game.Tests.Core;
using Rollendra.Game.Tests.Race;
using Rollendra.Game.Ui;
using Xunit;

namespace Rollendra.Game.Tests.Shell;

/// <summary>What a beginner is asked and told.</summary>
public sealed class GuidanceTests : IDisposable
{
    private const string Keys = "USE ↑, ←, ↓, →, W, A, S, D TO MOVE THE BALL";
    private const string WhereToChange = "CONTROLS CAN BE CHANGED IN OPTIONS WHEN GAME IS PAUSED";
    private const string Carried = "REMAINING TIME FROM PREVIOUS LEVEL IS ADDED";

    private readonly TemporaryFolder data = new TemporaryFolder().WithYard(Yard.Start, Yard.Finish);
    private GameRun run = null!;
    private User user = null!;

    /// <summary>
    /// Looked up anew on each use, since a restart or the next level brings another manager.
    /// </summary>
    private static RaceManager Race => (RaceManager)GameManager.Instance!.GameplayManager!;

    public void Dispose()
    {
        // Null in the test of stick names, which starts no run.
        run?.Dispose();
        data.Dispose();
    }

    [Fact]
    public void Only_the_first_race_waits_for_the_choice_of_input_but_every_try_explains_how_to_steer()
    {
        Start();
        user.Find("CHOOSE YOUR INPUT");
        // Neither Escape nor a click beside the dialog may pass for an answer, so five seconds
        // later there are still no marbles.
        user.Press(KeyCode.Escape);
        user.ClickBackground();
        run.Host.Step(5);
        Assert.Empty(Race.Players);
        Assert.Single(CameraManager.Instance!.Cameras);
        Assert.True(Cursor.Visible);

        user.Click("DONE ");
        user.Find(Keys);
        user.Find(WhereToChange, maxSeconds: 7);
        Assert.Equal([Race.Players[0].Camera!], CameraManager.Instance!.Cameras);
        Assert.False(Cursor.Visible);

        user.Press(KeyCode.Backspace);
        // Found without another click on "DONE", so the question was not asked again. The saved
        // setting below keeps it away in later runs too.
        user.Find(Keys, maxSeconds: 5);
        Assert.Contains("\"ShowInputHelp\": false", File.ReadAllText(data["Settings/App.json"]));
    }

    [Fact]
    public void A_run_for_a_certain_level_leaves_the_choice_of_input_for_another_run()
    {
        Start("--level", Yard.Level);
        Assert.NotEmpty(Race.Players);
        // Saves on purpose: had the run with "--level" marked the question as answered, the next
        // run would read that from the same folder.
        Context.Instance.SettingsDataManager.Save();
        // Ended before the next run starts, as both set the same static state, such as the data
        // folder.
        run.Dispose();

        Start();
        user.Find("CHOOSE YOUR INPUT");
    }

    [Theory]
    [InlineData("GAMEPAD 1", "USE LEFT STICK TO MOVE THE BALL")]
    [InlineData("JOYSTICK", "MOVE JOYSTICK IN THE CORNER TO MOVE THE BALL")]
    [InlineData("SWIPE", "MOVE YOUR FINGER ACROSS THE SCREEN")]
    [InlineData("MOUSE", Keys)] // The mouse and the D-pad have no hint, so that for the keyboard is shown.
    [InlineData("D-PAD", Keys)]
    [InlineData("TILT", "ROTATE YOUR DEVICE TO MOVE THE BALL\nRECALIBRATE THE POSITION BY CLICKING THE BUTTON ABOVE THIS MESSAGE")]
    public void The_hint_speaks_of_the_device_that_was_ticked(string device, string hint)
    {
        Start();
        // Gives the game a tilt sensor and a gamepad, so that those two devices can be ticked.
        Sensors.Hold(Vector3.Up);
        Gamepads.Connect("Pad", "pad");
        Context.Settings.GyroSettings.TriggerCalibration = false;

        user.Click(device);
        user.Click("DONE ");
        user.Find(hint);
    }

    [Fact]
    public void Each_of_several_players_chooses_for_himself()
    {
        Start("--players", "2");
        user.Click("P2");
        user.Click("MOUSE");
        user.Click("KEYBOARD"); // removes its tick
        user.Click("DONE ");

        // Just the mouse is left for P2. P1 was not touched and still gets the keyboard's hint.
        Assert.Equal([InputDevice.For(SteeringDevices.Mouse)], Context.Settings.Input[PlayerSlot.P2].InputDevices);
        user.Find(Keys); // for P1
    }

    [Theory]
    [InlineData(2)]
    [InlineData(3)]
    [InlineData(4)]
    public void In_split_screen_the_hint_covers_neither_marbles_nor_places(int players)
    {
        Start("--level", Yard.Level, "--players", $"{players}");
        var toast = user.Find(WhereToChange, maxSeconds: 7).GetComponentInParent<Toast>()!;
        run.Host.Step(1); // It slides in.
        var hint = Neighbours.PixelAreaOf(toast.Rect());
        var places = SceneManager.FindAll<PolePosition>().SelectMany(badge => badge.GetComponentsInChildren<Label>());
        Assert.All(places, label => Assert.False(hint.Overlaps(Neighbours.PixelAreaOf(label.Rect))));
        // Each camera is checked with each marble, since a player's view can show the others'
        // marbles as well.
        foreach (var camera in CameraManager.Instance!.Cameras)
        {
            foreach (var marble in Race.Players)
            {
                var inView = camera.WorldToViewportPoint(marble.Transform.Position);
                // Converts from the camera's part of the window to the whole: with a part that
                // starts at 0.5 and is 0.5 wide, the middle of the view is at 0.5 + 0.5 * 0.5 =
                // 0.75.
                var inWindow = camera.Viewport.Min + new Vector2(inView.x, inView.y) * camera.Viewport.Size;
                Assert.False(hint.Contains(inWindow * new Vector2(Screen.Width, Screen.Height)));
            }
        }
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_second_level_explains_its_bonus_time_and_the_last_congratulates_even_without_hints(bool hints)
    {
        Start("--level", Yard.Level);
        Context.Settings.HintsEnabled = hints;
        Win();
        Assert.False(Shows("YOU HAVE COMPLETED ALL LEVELS IN THE CAMPAIGN"));
        user.Press(KeyCode.Enter);
        // The bonus time is explained only with hints on, whereas the congratulation below must
        // appear either way.
        Assert.Equal(hints, Shows(Carried));

        Win();
        user.Find("YOU HAVE COMPLETED ALL LEVELS IN THE CAMPAIGN");

        // After a restart, there is no bonus time in a level that was won.
        user.Press(KeyCode.Backspace);
        Assert.False(Shows(Carried));

        // An author tries the level out from the middle of the track.
        LevelLoader.Load(startPosition: new Vector3(0, 0, 8));
        run.Host.Step(1);
        Win();
        // The same level was won, but from a start position of the author's choice, so it doesn't
        // complete the campaign.
        Assert.False(Shows("YOU HAVE COMPLETED ALL LEVELS IN THE CAMPAIGN"));
    }

    /// <summary>
    /// A null stick stands for "unchanged": the elements come back joined by commas. In the last
    /// row, "Right Trigger" has the word "Right" but is no direction of the left stick.
    /// </summary>
    [Theory]
    [InlineData("Right Stick Up, Right Stick Down, Right Stick Left, Right Stick Right", "Right Stick")]
    [InlineData("Left Stick Up, Left Stick Down, Left Stick Left, Lower Button", null)]
    [InlineData("Left Stick Up, Left Stick Down, Left Stick Left, Right Trigger", null)]
    public void Only_a_whole_stick_is_called_by_its_name(string elements, string? stick) =>
        Assert.Equal(stick ?? elements, HintManager.NameElements(elements.Split(", ")));

    /// <summary>
    /// Waits up to three seconds, so false means that the text didn't appear in that time, not just
    /// that it is missing now.
    /// </summary>
    private bool Shows(string text) => run.Host.StepUntil(() => user.Sees(text), 3);

    private void Start(params string[] switches)
    {
        run = new GameRun(data.Path, switches) { ShowsGuidance = true };
        // GameRun registers an empty level scene. Registering again, after its constructor and
        // before RunTo, brings back the real one.
        Subsystems.Register();
        Assert.True(run.RunTo(LevelScene.Name));
        run.Host.Step(1);
        user = new User(run.Host);
    }

    /// <summary>
    /// Lets four seconds pass so that the race is under way, then puts the first marble at the
    /// finish and waits until it counts as finished.
    /// </summary>
    private void Win()
    {
        run.Host.Step(4);
        Race.Players[0].Transform.Position = new Vector3(0, 0.5f, 12);
        Assert.True(run.Host.StepUntil(() => Race.FinishedBalls.Count > 0, 3));
    }
}
