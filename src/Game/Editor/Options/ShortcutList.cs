using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Input;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>The editor's keyboard shortcuts, in two columns. The user can click on a shortcut and then press a new key for it.</summary>
public sealed class ShortcutList : Component, IView
{
    private List<ShortcutRow> rows = [];
    private KeyCapture capture = null!;

    /// <summary>The shortcut that waits for a new key, or null.</summary>
    private BindAction? waiting;
    private long waitingSinceFrame;

    private static PropertyBinding<List<BindAction>> Bindings => SettingsManager.Instance.BuilderSettingsManager.Bindings;

    void IView.Build()
    {
        rows = [.. Bindings.Value.Select((_, index) => View<ShortcutRow>().WhenClicked(() => WaitForKey(Bindings.Value[index])))];
        var half = (rows.Count + 1) / 2;
        this.AsRow(gap: Space.Large,
            Column(gap: Space.Tiny, [.. rows[..half]]).Stretching(),
            Column(gap: Space.Tiny, [.. rows[half..]]).Stretching()).Aligned(Corner.TopLeft);
        rows.FirstOrDefault()?.PreSelected();
        capture = SceneObject.AddComponent<KeyCapture>();
        capture.Enabled = false;
        WaitForKey(null);
    }

    protected override void OnDisable() => WaitForKey(null);

    /// <summary>Assigns the next pressed key to the waiting shortcut. Escape or a mouse click cancels.</summary>
    protected override void Update()
    {
        // Skip the frame in which the row was activated: that may have been done with a key, such as Enter, instead of the mouse.
        if (waiting is null || waitingSinceFrame == Clock.Frame) return;

        var key = Keyboard.Events.FirstOrDefault(CanBeShortcut);
        var isPressed = key.Key != KeyCode.None;
        if (isPressed && key.Key != KeyCode.Escape) Bind(waiting, key);
        if (isPressed || Mouse.WentDown(MouseButton.Left)) WaitForKey(null);
    }

    private static bool CanBeShortcut(KeyEvent key)
    {
        var isModifier = key.Key is >= KeyCode.LeftShift and <= KeyCode.RightCommand;
        return key is { Down: true, Repeated: false, Key: not KeyCode.None } && !isModifier;
    }

    /// <summary>Assigns a key to a shortcut. If another shortcut already has this key, the two swap their keys.</summary>
    private static void Bind(BindAction binding, KeyEvent key)
    {
        if (Bindings.Value.Find(other => other.code == key.Key && other.modifiers == key.Modifiers) is { } conflict)
        {
            conflict.code = binding.code;
            conflict.modifiers = binding.modifiers;
        }

        binding.code = key.Key;
        binding.modifiers = key.Modifiers;

        // The entries were changed in place. Assigning the list saves it.
        Bindings.Value = Bindings.Value;
        SoundManager.Instance.ProcessEvent("inputkey");
    }

    /// <param name="wanted">The shortcut to change, or null to stop waiting.</param>
    private void WaitForKey(BindAction? wanted)
    {
        waiting = wanted;
        waitingSinceFrame = Clock.Frame;
        capture.Enabled = wanted is not null;
        foreach (var (row, binding) in rows.Zip(Bindings.Value)) row.Show(binding, waiting: binding == wanted);
    }
}
