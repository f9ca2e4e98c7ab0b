using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Input;

/// <summary>The actions of a keyboard or gamepad. A click on an action binds it to the next key or button that is pressed there.</summary>
public sealed class BindingList : Component, IView
{
    private const float PatienceSeconds = 5;

    private readonly List<BindingRow> rows = [];
    private KeyCapture capture = null!;
    private Rebinding bindings = null!;
    private (int Row, long Frame, double Until)? waiting;

    /// <summary>Lists the actions with their present keys.</summary>
    public void Show(Rebinding shown)
    {
        // Also called when any device or layout has changed. For the same player and device, the list goes on waiting.
        if (waiting != null && (shown.Slot, shown.Controller) != (bindings.Slot, bindings.Controller)) StopWaiting();
        bindings = shown;
        while (rows.Count < shown.Actions.Count)
        {
            var index = rows.Count;
            rows.Add(this.Add(View<BindingRow>(UiTheme.Play).WhenClicked(() => AwaitElement(index))));
        }

        foreach (var (row, action) in rows.Zip(shown.Actions)) row.Show(action, shown.ElementsOf(action));
    }

    void IView.Build()
    {
        this.AsColumn(gap: Space.Tiny);
        capture = SceneObject.AddComponent<KeyCapture>().With(idle => idle.Enabled = false);
    }

    protected override void OnDisable() => StopWaiting();

    /// <summary>Gives the chosen action the next key or button that is pressed. Escape or a long wait leaves it as it was.</summary>
    protected override void Update()
    {
        // Ignores the key that was pressed to choose the row.
        if (waiting is not { } current || current.Frame == Clock.Frame) return;
        if (Clock.RealTime > current.Until || PressedKeys().Contains(KeyCode.Escape))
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

    private void AwaitElement(int row)
    {
        waiting = (row, Clock.Frame, Clock.RealTime + PatienceSeconds);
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
