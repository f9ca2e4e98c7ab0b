/*
 * Plays a whole session through the user interface, from the menu to a finished race and back to
 * the editor. User finds controls by their texts and clicks, types and drags like a person, while
 * GameRun advances the game without a window. The building steps depend on each other: the track
 * comes first, the gate needs its trigger, the enemy its boundary, and the finish comes last and
 * stays selected. In the race, a Pilot steers the ball along the route, which must match the
 * positions typed while building.
 */
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Editor;
using Rollendra.Game.Race;
using Rollendra.Game.Tests.Play;
using Rollendra.Game.Tests.Shell;
using Rollendra.Game.Ui;
using Xunit;

namespace Rollendra.Game.Tests.Editor;

/// <summary>Builds a level as docs/building-levels.md describes, and races it. Finds all controls by their captions.</summary>
public sealed class FirstLevelTests : IDisposable
{
    private const KeyCode FocusCamera = KeyCode.F;
    private const KeyCode FaceTool = KeyCode.R;

    /// <summary>The middle of the track, seen from above.</summary>
    private static readonly Vector2[] route =
        [new(0, 0), new(0, 2), new(-0.5f, 4.3f), new(-1.8f, 6.2f), new(-3.7f, 7.5f), new(-6, 8), new(-26, 8)];

    private readonly DirectoryInfo data = Directory.CreateTempSubdirectory("rollendra");
    private readonly GameRun run;
    private readonly User user;

    public FirstLevelTests()
    {
        run = new GameRun(data.FullName, "--scene", "Menu");
        Subsystems.Register();
        Assert.True(run.RunTo("Menu"));
        user = new User(run.Host);
    }

    private static BuilderManager Builder => BuilderManager.Instance;

    /// <summary>
    /// The game must end before its data folder can be deleted.
    /// </summary>
    public void Dispose()
    {
        run.Dispose();
        data.Delete(recursive: true);
    }

    [Fact]
    public void A_level_is_built_with_mouse_and_keyboard_and_raced()
    {
        CreateCampaignWithLevel();
        BuildTrack();
        BuildGate();
        BuildEnemy();
        Place("FINISH", "-26 -2 8", scale: "3 2 6");

        // Kept for the comparison after the race, when the editor must show the same view again.
        var viewpoint = Builder.tools.Camera.CurrentViewpoint;
        ClickButton("PLAY THE LEVEL");
        // The level has unsaved changes, so the editor asks before it starts the race.
        ClickButton("SAVE");
        // Waits until the race is loaded and its only player can be steered, for at most 20
        // seconds.
        Assert.True(run.Host.StepUntil(() =>
            GameManager.Instance is { Loaded: true, GameplayManager.Players: [{ Controllable: true }] }, 20));
        var race = (RaceManager)GameManager.Instance!.GameplayManager!;
        // Gives the gate time to open by mistake, and the slime time to leave its boundary.
        run.Host.Step(10);
        Assert.Equal(-1, PositionInRace("Sliding Gate").y, 0.01f); // closed

        // The slime stays in its boundary, which is 5 by 6 large around x = -20 and z = 8.
        Assert.InRange(PositionInRace("Slime").x, -20 - 2.5f, -20 + 2.5f);
        Assert.InRange(PositionInRace("Slime").z, 8 - 3, 8 + 3);

        Pilot.Take(race.Players[0], route).TopSpeed = 6;
        Assert.True(run.Host.StepUntil(() => race.FinishedBalls.Count > 0, 40));
        // Lets the gate finish its movement. It goes from -1 by the typed distance of -1.5 to
        // -2.5.
        run.Host.Step(2);
        Assert.Equal(-2.5f, PositionInRace("Sliding Gate").y, 0.01f); // open

        // Back in the editor, all is as it was left.
        user.Press(KeyCode.F2);
        user.Find("Sliding Gate", maxSeconds: 10);
        // The finish was placed last, so it was the selected block when the race began.
        Assert.Equal("Finish", Builder.SelectedPrefab.Value!.Name);
        Assert.Equal(viewpoint.Position, Builder.tools.Camera.CurrentViewpoint.Position);
        user.Click("Sliding Gate");
        // The gate must still name its trigger after the level was saved and loaded again.
        user.Find("TRIGGER - ON ENTER");
        Assert.False(Builder.isUnsaveChanged());
    }

    /// <summary>
    /// Searches the race's own level, not the blocks in the editor, and takes the first object of
    /// that name.
    /// </summary>
    private static Vector3 PositionInRace(string name) =>
        GameManager.Instance!.LevelRoot!.GetComponentsInChildren<Transform>().First(block => block.Name == name).Position;

    private void CreateCampaignWithLevel()
    {
        user.Click(user.Find("BUILD", maxSeconds: 10));
        user.Find("-- SELECT LEVEL --", maxSeconds: 10);
        ClickButton("ADD CAMPAIGN");
        ClickButton("ADD LEVEL");
        user.Click("OPEN");
    }

    private void BuildTrack()
    {
        user.Click("BEND");
        // Pulls the selected bend along X by its handle, which is at the height of the ground
        // here.
        Drag("X", handleHeight: 0, new Vector3(2, 0, 0));

        // Begins at the end of the bend, and leads to the left and down by 2.
        Search("slide");
        user.Click("GUTTER");
        Type("POSITION", "-6 0 8");
        Type("ROTATION", "0 -90 0");

        user.Click("BLOCKS");
        // Searches only the list of templates, because the same text may also be elsewhere on the
        // screen.
        user.Click(SceneManager.Find<PrefabsUi>()!.GetComponentsInChildren<Label>().First(label => label.Text == "BLOCK"));
        Type("POSITION", "-28 -2 11");

        // Stretches the block by two of its faces. Its top is at -2.
        const float middle = -2.5f;
        user.Press(FocusCamera);
        user.Press(FaceTool);
        Drag("-Z", middle, new Vector3(0, 0, -5));
        // The block has just grown, so the camera must bring the next handle into view.
        user.Press(FocusCamera);
        Drag("X", middle, new Vector3(11, 0, 0));
        // Each scale starts at 1 and grows by the length of the drag: 1 + 11 = 12 along X, and 1 +
        // 5 = 6 along Z.
        Assert.Equal(new Vector3(12, 1, 6), Builder.SelectedPrefab.Value!.Transform.LocalScale);
    }

    private void BuildGate()
    {
        // The trigger must exist before the gate can choose it as its start.
        Place("TRIGGER", "-17 -2 8", scale: "2 1 6");
        Place("SLIDING GATE", "-23 -1 11", scale: "0.5 1 6");
        user.Click(user.FindBeside<PickerField>("START"));
        user.Click("TRIGGER - ON ENTER");
        // The gate must not move by itself, but wait for the ball.
        user.Click(user.FindBeside<Game.Ui.SwitchToggle>("AUTOPLAY"));
        Type("DISTANCE", "0 -1.5 0");
        // With a single loop, the gate stays open once it has moved.
        Type("LOOPS", "1");
    }

    private void BuildEnemy()
    {
        Place("BOUNDARY", "-20 -2 8", scale: "5 1 6");
        Place("SLIME", "-20 -2 8");
        user.Click(user.FindBeside<PickerField>("BOUNDARIES"));
        // Part of the name is enough to narrow the list, and Enter takes the match.
        user.Type("bound");
        user.Press(KeyCode.Enter);
    }

    private void Place(string card, string position, string? scale = null)
    {
        Search(card.ToLowerInvariant());
        // Texts on the cards are in capitals and must match exactly, so that a search with several
        // results still gives the right card.
        user.Click(SceneManager.Find<PrefabsUi>()!.GetComponentsInChildren<Label>().First(label => label.Text == card));
        Type("POSITION", position);
        if (scale is not null) Type("SCALE", scale);
    }

    private void Search(string text)
    {
        user.Click(SceneManager.Find<PrefabsUi>()!.GetComponentInChildren<SearchBox>()!.Input);
        user.Type(text);
        user.Press(KeyCode.Enter);
    }

    /// <summary>Clicks the first box, and gets to the others with Tab.</summary>
    private void Type(string caption, string numbers)
    {
        user.Click(user.FindBeside<InputBox>(caption));
        foreach (var (index, number) in numbers.Split(' ').Index())
        {
            // For "-6 0 8", the click already leads to the box for -6, so Tab is pressed only
            // before 0 and 8.
            if (index > 0) user.Press(KeyCode.Tab);
            user.Type(number);
        }

        user.Press(KeyCode.Enter);
    }

    /// <param name="handleHeight">The handle's y in the world.</param>
    private void Drag(string handle, float handleHeight, Vector3 movement)
    {
        var tools = Builder.tools;
        var from = tools.HandlePositions()[handle];
        var ray = tools.Camera.Ray(from);
        // Follows the ray to the plane at the handle's height. From a height of 10 with a slope of
        // -0.5, height 0 is reached after (0 - 10) / -0.5 = 20. The ray must not be level, and a
        // wrong height would change the length of the drag.
        var held = ray.GetPoint((handleHeight - ray.origin.y) / ray.direction.y);
        user.Drag(from, tools.Camera.ScreenPoint(held + movement));
    }

    private void ClickButton(string tooltip)
    {
        // Such buttons show an icon, so they are found by their tooltip. Tooltips that are not
        // running are skipped.
        Tooltip? Find() => SceneManager.FindAll<Tooltip>().Find(key => key.Running && key.Text == tooltip);

        Assert.True(run.Host.StepUntil(() => Find() is not null, 3), tooltip);
        user.Click(Find()!);
    }
}
