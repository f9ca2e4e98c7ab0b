using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Input;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Shows the keys of an editor shortcut, such as "D + SHIFT, CONTROL", in the label on the same object.</summary>
public sealed class BuilderBindActionCodeFormatter : ValueFormatter
{
    public override void OnValueChanged(object? value)
    {
        if (value is not BindAction { code: var code, modifiers: var modifiers }) return;
        GetComponent<Label>()!.Text = (modifiers == KeyModifiers.None ? $"{code}" : $"{code} + {modifiers}").ToUpperInvariant();
    }
}
