using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Input;

/// <summary>The actions of a keyboard or gamepad. A click on an action binds it to the next key or button that is pressed there.</summary>
public sealed class BindingList : Component, IView
{
    private const float TimeoutSeconds = 5;

    private readonly List<BindingRow> rows = [];
    private KeyCapture capture = null!;
    private Rebinding bindings = null!;
    private (int Row, long StartFrame, double Deadline)? waiting;

    /// <summary>Lists the actions with their current keys.</summary>
    public void Show(Rebinding shown)
    {
        // This is also called when some other device has changed. A row that waits for a key then has to go on waiting.
        if (waiting != null && (shown.Slot, shown.Controller) != (bindings.Slot, bindings.Controller)) StopWaiting();
        bindings = shown;

        // All lists of actions have the same length, so no rows are left over.
        while (rows.Count < shown.Actions.Count)
        {
            var index = rows.Count;
            rows.Add(this.Add(View<BindingRow>(UiTheme.Play).WhenClicked(() => StartWaiting(index))));
        }

        foreach (var (row, action) in rows.Zip(shown.Actions)) row.Show(action, shown.ElementsOf(action));
    }

    void IView.Build()
    {
        this.AsColumn(gap: Space.Tiny);
        capture = SceneObject.AddComponent<KeyCapture>().With(idle => idle.Enabled = false);
    }

    protected override void OnDisable() => StopWaiting();

    /// <summary>Binds the chosen action to the next key or button that is pressed. Escape or the timeout cancels.</summary>
    protected override void Update()
    {
        // In the first frame, the key that chose the row is still pressed.
        if (waiting is not { } current || current.StartFrame == Clock.Frame) return;
        if (Clock.RealTime > current.Deadline || PressedKeys().Contains(KeyCode.Escape))
        {
            StopWaiting();
            return;
        }

        if (PressedElements().FirstOrDefault(bindings.Accepts) is not { } element) return;
        StopWaiting();
        SoundManager.Instance.ProcessEvent("inputkey");
        bindings.Bind(bindings.Actions[current.Row], element);
    }

    private static IEnumerable<KeyCode> PressedKeys() =>
        Keyboard.Events.Where(key => key is { Down: true, Repeated: false, Key: not KeyCode.None }).Select(key => key.Key);

    private IEnumerable<ElementBinding> PressedElements() => bindings.Controller switch
    {
        KeyboardController => PressedKeys().Select(key => new ElementBinding { Key = key }),
        GamepadController { Pad: { } pad } => Enum.GetValues<GamepadElement>().Where(pad.WentDown)
            .Select(element => new ElementBinding { ElementName = Gamepad.NameOf(element) }),
        _ => [],
    };

    private void StartWaiting(int row)
    {
        waiting = (row, Clock.Frame, Clock.RealTime + TimeoutSeconds);
        rows[row].IsWaiting = true;
        capture.Enabled = true;
    }

    private void StopWaiting()
    {
        if (waiting is not { } ended) return;
        waiting = null;
        rows[ended.Row].IsWaiting = false;
        capture.Enabled = false;
    }
}
