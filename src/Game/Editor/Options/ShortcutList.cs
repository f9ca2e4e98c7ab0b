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
    private (BindAction Binding, long Frame)? waiting;

    private static PropertyBinding<List<BindAction>> Bindings => SettingsManager.Instance.BuilderSettingsManager.Bindings;

    void IView.Build()
    {
        rows = [.. Bindings.Value.Select((_, index) => View<ShortcutRow>().Does(() => Await(Bindings.Value[index])))];
        var half = (rows.Count + 1) / 2;
        this.AsRow(gap: Space.Large,
            Column(gap: Space.Tiny, [.. rows[..half]]).Stretching(),
            Column(gap: Space.Tiny, [.. rows[half..]]).Stretching()).Aligned(Corner.TopLeft);
        rows.FirstOrDefault()?.PreSelected();
        capture = SceneObject.AddComponent<KeyCapture>().With(idle => idle.Enabled = false);
        Await(null);
    }

    protected override void OnDisable() => Await(null);

    protected override void Update()
    {
        // Skips the frame of the click, so that the key that pressed the row isn't taken for the new shortcut.
        if (waiting is not var (binding, frame) || frame == Clock.Frame) return;

        var key = Keyboard.Events.FirstOrDefault(IsAnswer);
        if (key.Key is not (KeyCode.None or KeyCode.Escape)) Bind(binding, key);
        if (key.Key != KeyCode.None || Mouse.WentDown(MouseButton.Left)) Await(null);
    }

    private static bool IsAnswer(KeyEvent key) =>
        key is { Down: true, Repeated: false, Key: not (KeyCode.None or (>= KeyCode.LeftShift and <= KeyCode.RightCommand)) };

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
        Bindings.Value = Bindings.Value;
        SoundManager.Instance.ProcessEvent("inputkey");
    }

    private void Await(BindAction? wanted)
    {
        waiting = wanted is null ? null : (wanted, Clock.Frame);
        capture.Enabled = wanted is not null;
        foreach (var (row, binding) in rows.Zip(Bindings.Value)) row.Show(binding, waiting: binding == wanted);
    }
}
