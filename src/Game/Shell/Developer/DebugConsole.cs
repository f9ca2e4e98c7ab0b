using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Input;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;
using Timer = Rollendra.Game.Race.Timer;

namespace Rollendra.Game.Shell;

/// <summary>A panel with buttons for testing the game. Left Control + left Shift + D shows and hides it.</summary>
public sealed class DebugConsole : Component, IView
{
    public const string SceneName = "Debug Console";

    private static readonly int[] clockOffsets = [-100, -10, -1, 1, 10, 100];

    private readonly Dictionary<GameEntity, OldButton> finishButtons = [];
    private readonly Dictionary<GameEntity, OldButton> invincibleButtons = [];
    private Canvas canvas = null!;
    private ColumnLayout buttons = null!;
    private RowLayout? timeButtons;

    /// <summary>While the console is visible, the cursor manager has a request from this object to show the mouse cursor.</summary>
    private SceneObject debugScreenCursorLock = null!;
    private bool wantsCursor;
    private bool showsUi = true;

    /// <summary>A click or touch in the level moves the ball of this player there.</summary>
    private PlayerSlot touchPlayer = PlayerSlot.None;

    private static GameplayManager? Game => GameManager.Instance?.GameplayManager;

    public static void BuildScene() => View<DebugConsole>(UiTheme.Editor);

    void IView.Build()
    {
        var inputPreview = InputPreview.Create().With(preview => preview.Value = PlayerSlot.P1);
        this.OnLayer(UiLayer.Toast).Holds(
            buttons = Panel(
                    MakeUpdatingButton(() => wantsCursor ? "HIde" : "Show", ToggleCursor),
                    MakeButton("Delete Prefs and exit", DeveloperCommands.DeletePreferencesAndExit),
                    MakeButton("Export progress", DeveloperCommands.ExportProgress),
                    MakeButton("UnlockAll", DeveloperCommands.UnlockAll),
                    MakeUpdatingButton(() => (showsUi ? "Hide" : "Show") + " UI", ToggleOtherCanvases),
                    MakeUpdatingButton(() => "Teleport " + touchPlayer, ChooseNextTouchPlayer),
                    MakeButton("Reload Scene", static () => SceneManager.Load(SceneManager.Active.Name)))
                .At(Corner.TopLeft, Space.Small, Space.Small, 460, 0).FittingContent(width: false),
            inputPreview.At(Corner.TopLeft, 500, Space.Small, 160, 160));

        canvas = GetComponent<Canvas>()!.With(own => own.Enabled = false);
        debugScreenCursorLock = new SceneObject("Cursor Lock", Transform);
        var touchInTheWorld = new SceneObject("Touch In The World").AddComponent<TouchInWorld>();
        touchInTheWorld.OnTouch += Teleport;
    }

    protected override void Update()
    {
        if (Keyboard.WentDown(KeyCode.D) && WasDownInThisFrame(KeyCode.LeftShift) && WasDownInThisFrame(KeyCode.LeftControl))
        {
            canvas.Enabled = !canvas.Enabled;
            RequestCursor(debugScreenCursorLock, canvas.Enabled);

            // Clear the focus if a button of the console has it. Otherwise the hidden button would still react to Enter and Escape.
            if (EventSystem.Selected?.Transform.IsChildOf(Transform) == true) EventSystem.Select(null);
        }

        if (canvas.Enabled) UpdateGameButtons();
    }

    /// <summary>Includes keys that were released in this frame. In a long frame, a shortcut may be pressed and released at once.</summary>
    private static bool WasDownInThisFrame(KeyCode key) => Keyboard.IsDown(key) || Keyboard.WentUp(key);

    private static OldButton MakeButton(string text, Action action)
    {
        using var theme = UiTheme.Editor.MakeCurrent();
        return PushButton(null, text.ToUpperInvariant()).WhenClicked(action);
    }

    /// <summary>A button whose text is updated after each click.</summary>
    private static OldButton MakeUpdatingButton(Func<string> text, Action action) =>
        MakeButton(text(), action).With(button => button.WhenClicked(() => button.Text = text().ToUpperInvariant()));

    private static void RequestCursor(SceneObject owner, bool visible)
    {
        if (visible) CursorManager.Instance.AddAutoremove(owner, int.MaxValue, cursorVisble: true);
        else CursorManager.Instance.Remove(owner);
    }

    private static void Finish(GameEntity ball)
    {
        if (CheckpointManager.EndCheckpoints is [var end, ..])
            ball.GetComponent<CheckpointManager>()?.RegisterCheckpoint(end, ball.Transform.Position);
    }

    private void ToggleCursor()
    {
        wantsCursor = !wantsCursor;
        RequestCursor(SceneObject, wantsCursor);
    }

    /// <summary>Shows or hides the rest of the interface, but not the loading screen, which would stay hidden in later scenes.</summary>
    private void ToggleOtherCanvases()
    {
        showsUi = !showsUi;
        foreach (var other in SceneManager.FindAll<Canvas>(includeInactive: true))
            if (other != canvas && other.Layer() != UiLayer.Loading) other.Enabled = showsUi;
    }

    /// <summary>Cycles through the four players and "None", which switches teleporting off.</summary>
    private void ChooseNextTouchPlayer() => touchPlayer = touchPlayer == PlayerSlot.P4 ? PlayerSlot.None : touchPlayer + 1;

    private void Teleport(Vector3 point)
    {
        if (touchPlayer == PlayerSlot.None || EventSystem.IsPointerOverInterface()) return;
        if (Game?.Players.Find(ball => ball.Owner.Slot == touchPlayer)?.GetComponent<Ball>() is { } moved)
            moved.Transform.Position = point + Vector3.Up * moved.Radius;
    }

    /// <summary>Adds buttons for new balls, and removes those of balls that are gone.</summary>
    private void UpdateGameButtons()
    {
        var players = Game?.Players ?? [];
        foreach (var removedBall in finishButtons.Keys.Except(players).ToList())
        {
            if (finishButtons.Remove(removedBall, out var finish)) DestroyLater(finish.SceneObject);
            if (invincibleButtons.Remove(removedBall, out var invincible)) DestroyLater(invincible.SceneObject);
        }

        foreach (var ball in players) AddOrUpdateButtons(ball);
        if (timeButtons is null && Game?.GetComponent<Timer>() is { Enabled: true } clock)
            timeButtons = buttons.Add(Row([.. clockOffsets.Select(offset => MakeTimeButton(clock, offset))]));
    }

    private static OldButton MakeTimeButton(Timer clock, int offset) => MakeButton($"{offset}", () => clock.Time += offset).Stretching()
        .With(button => button.GetComponent<RowLayout>()!.Padding = default);

    /// <summary>Adds the buttons for a ball, and hides those that have no effect on it in an arena or a replay.</summary>
    private void AddOrUpdateButtons(GameEntity ball)
    {
        var breakable = ball.GetComponent<BreakableBall>();
        if (!finishButtons.ContainsKey(ball))
        {
            finishButtons[ball] = buttons.Add(MakeButton("Finish - " + ball.Owner.Name, () => Finish(ball)));
            invincibleButtons[ball] = buttons.Add(MakeButton("", () => breakable!.Unbreakable = !breakable.Unbreakable));
            finishButtons[ball].SceneObject.Active =
                ball.GetComponent<CheckpointManager>() is not null && CheckpointManager.EndCheckpoints.Count > 0;
            invincibleButtons[ball].SceneObject.Active = breakable is not null;
        }

        invincibleButtons[ball].Text = $"{ball.Owner.Name} Unbreakable [{(breakable is { Unbreakable: true } ? "ON" : "OFF")}]";
    }
}
