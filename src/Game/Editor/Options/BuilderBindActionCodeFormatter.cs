using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Input;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Shows the keys of an editor shortcut, such as "CTRL + SHIFT + D", in the label on the same object.</summary>
public sealed class BuilderBindActionCodeFormatter : ValueFormatter
{
    /// <summary>In the order in which shortcuts are usually written.</summary>
    private static readonly (KeyModifiers Modifier, string Name)[] modifierNames =
    [
        (KeyModifiers.Control, "Ctrl"),
        (KeyModifiers.Alt, "Alt"),
        (KeyModifiers.Shift, "Shift"),
        (KeyModifiers.Command, "Command"),
    ];

    public override void OnValueChanged(object? value)
    {
        if (value is not BindAction { code: var code, modifiers: var modifiers }) return;
        var heldKeys = modifierNames.Where(entry => modifiers.HasFlag(entry.Modifier)).Select(entry => entry.Name);
        GetComponent<Label>()!.Text = string.Join(" + ", [.. heldKeys, DeviceNames.NameOf(code)]).ToUpperInvariant();
    }
}
