using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Shows a float in the input box on the same object. Shows 0 for null and for values of other types.</summary>
public sealed class InputBoxFloatFormatter : ValueFormatter
{
    private InputBox inputBox => GetComponent<InputBox>()!;

    public override void OnValueChanged(object? value) => inputBox.AsFloat().Value = value as float? ?? 0;
}
