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

/// <summary>Buttons for trying the game out, over any scene with pages. Left Control, left Shift and D show and hide them.</summary>
public sealed class DebugConsole : Component, IView
{
    public const string SceneName = "Debug Console";

    private static readonly int[] clockOffsets = [-100, -10, -1, 1, 10, 100];

    private readonly Dictionary<GameEntity, OldButton> finishButtons = [];
    private readonly Dictionary<GameEntity, OldButton> invincibleButtons = [];
    private Canvas canvas = null!;
    private ColumnLayout buttons = null!;
    private RowLayout? timeButtons;
    private SceneObject debugScreenCursorLock = null!;
    private bool wantsCursor;
    private bool shown = true;
    private PlayerSlot touchPlayer;

    private static GameplayManager? Game => GameManager.Instance?.GameplayManager;

    public static void BuildScene() => View<DebugConsole>(UiTheme.Work);

    void IView.Build()
    {
        var inputPreview = InputPreview.Create().With(preview => preview.Value = PlayerSlot.P1);
        this.OnLayer(UiLayer.Toast).Holds(
            buttons = Panel(
                    Telling(() => wantsCursor ? "HIde" : "Show", ToggleCursor),
                    Key("Delete Prefs and exit", DeveloperCommands.DeletePreferencesAndExit),
                    Key("Export progress", DeveloperCommands.ExportProgress),
                    Key("UnlockAll", DeveloperCommands.UnlockAll),
                    Telling(() => (shown ? "Hide" : "Show") + " UI", ToggleOtherCanvases),
                    Telling(() => "Teleport " + touchPlayer, () => touchPlayer = touchPlayer == PlayerSlot.P4 ? 0 : touchPlayer + 1),
                    Key("Reload Scene", static () => SceneManager.Load(SceneManager.Active.Name)))
                .At(Corner.TopLeft, Space.Small, Space.Small, 460, 0).Hugging(width: false),
            inputPreview.At(Corner.TopLeft, 500, Space.Small, 160, 160));

        canvas = GetComponent<Canvas>()!.With(own => own.Enabled = false);
        debugScreenCursorLock = new SceneObject("Cursor Lock", Transform);
        var touchInTheWorld = new SceneObject("Touch In The World").AddComponent<TouchInWorld>();
        touchInTheWorld.OnTouch += Teleport;
    }

    protected override void Update()
    {
        if (Keyboard.WentDown(KeyCode.D) && WasHeld(KeyCode.LeftShift) && WasHeld(KeyCode.LeftControl))
        {
            canvas.Enabled = !canvas.Enabled;
            WantCursor(debugScreenCursorLock, canvas.Enabled);

            // A hidden button must not keep the focus, or it would still react to Enter and Escape.
            if (EventSystem.Selected?.Transform.IsChildOf(Transform) == true) EventSystem.Select(null);
        }

        if (canvas.Enabled) FollowGame();
    }

    /// <summary>Includes keys that were released in this frame: if it is slow, a quick key combination is over before its end.</summary>
    private static bool WasHeld(KeyCode key) => Keyboard.IsDown(key) || Keyboard.WentUp(key);

    private static OldButton Key(string text, Action action)
    {
        using var look = UiTheme.Work.Use();
        return PushButton(null, text.ToUpperInvariant()).Does(action);
    }

    /// <summary>A button whose text is updated after each click.</summary>
    private static OldButton Telling(Func<string> text, Action action) =>
        Key(text(), action).With(button => button.Does(() => button.Text = text().ToUpperInvariant()));

    private static void WantCursor(SceneObject owner, bool wanted)
    {
        if (wanted) CursorManager.Instance.AddAutoremove(owner, int.MaxValue, cursorVisble: true);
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
        WantCursor(SceneObject, wantsCursor);
    }

    /// <summary>Leaves the loading screen alone: it outlives this scene, and nothing would ever show it again.</summary>
    private void ToggleOtherCanvases()
    {
        shown = !shown;
        foreach (var other in SceneManager.FindAll<Canvas>(includeInactive: true))
            if (other != canvas && other.Layer() != UiLayer.Loading) other.Enabled = shown;
    }

    private void Teleport(Vector3 point)
    {
        if (touchPlayer == PlayerSlot.None || EventSystem.IsPointerOverInterface()) return;
        if (Game?.Players.Find(ball => ball.Owner.Slot == touchPlayer)?.GetComponent<Ball>() is { } moved)
            moved.Transform.Position = point + Vector3.Up * moved.Radius;
    }

    private void FollowGame()
    {
        var players = Game?.Players ?? [];
        foreach (var gone in finishButtons.Keys.Except(players).ToList())
        {
            if (finishButtons.Remove(gone, out var finish)) DestroyLater(finish.SceneObject);
            if (invincibleButtons.Remove(gone, out var invincible)) DestroyLater(invincible.SceneObject);
        }

        foreach (var ball in players) ShowButtonsOf(ball);
        if (timeButtons is null && Game?.GetComponent<Timer>() is { Enabled: true } clock)
            timeButtons = buttons.Add(Row([.. clockOffsets.Select(offset => TimeKey(clock, offset))]));
    }

    private static OldButton TimeKey(Timer clock, int offset) => Key($"{offset}", () => clock.Time += offset).Stretching()
        .With(button => button.GetComponent<RowLayout>()!.Padding = default);

    /// <summary>Shows only the buttons that apply: balls of an arena can't finish, and those of a replay can't break either.</summary>
    private void ShowButtonsOf(GameEntity ball)
    {
        var breakable = ball.GetComponent<BreakableBall>();
        if (!finishButtons.ContainsKey(ball))
        {
            finishButtons[ball] = buttons.Add(Key("Finish - " + ball.Owner.Name, () => Finish(ball)));
            invincibleButtons[ball] = buttons.Add(Key("", () => breakable!.Unbreakable = !breakable.Unbreakable));
            finishButtons[ball].SceneObject.Active =
                ball.GetComponent<CheckpointManager>() is not null && CheckpointManager.EndCheckpoints.Count > 0;
            invincibleButtons[ball].SceneObject.Active = breakable is not null;
        }

        invincibleButtons[ball].Text = $"{ball.Owner.Name} Unbreakable [{(breakable is { Unbreakable: true } ? "ON" : "OFF")}]";
    }
}
