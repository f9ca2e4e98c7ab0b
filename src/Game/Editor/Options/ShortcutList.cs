using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Input;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>The editor's shortcuts in two columns. A click on one lets the user press a new key for it, also with modifiers.</summary>
public sealed class ShortcutList : Component, IView
{
    private List<ShortcutRow> rows = [];
    private KeyCapture capture = null!;

    /// <summary>The shortcut that gets the next key that is pressed.</summary>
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

    /// <summary>Gives the chosen shortcut the next key that is pressed. Escape or a click leaves it as it was.</summary>
    protected override void Update()
    {
        // Skips the frame of the click, so that the key that pressed the row isn't taken for the new shortcut.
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

    /// <summary>A key can only belong to one shortcut. If another shortcut has it already, the two swap their keys.</summary>
    private static void Bind(BindAction binding, KeyEvent key)
    {
        if (Bindings.Value.Find(other => other.code == key.Key && other.modifiers == key.Modifiers) is { } rival)
        {
            rival.code = binding.code;
            rival.modifiers = binding.modifiers;
        }

        binding.code = key.Key;
        binding.modifiers = key.Modifiers;

        // Saves the list, whose entries were changed in place.
        Bindings.Value = Bindings.Value;
        SoundManager.Instance.ProcessEvent("inputkey");
    }

    /// <param name="wanted">The shortcut that is to get a new key; null stops waiting.</param>
    private void WaitForKey(BindAction? wanted)
    {
        waiting = wanted;
        waitingSinceFrame = Clock.Frame;
        capture.Enabled = wanted is not null;
        foreach (var (row, binding) in rows.Zip(Bindings.Value)) row.Show(binding, waiting: binding == wanted);
    }
}
