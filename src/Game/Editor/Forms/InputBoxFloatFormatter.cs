using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Shows a number in the input box on the same object, and 0 for any other value.</summary>
public sealed class InputBoxFloatFormatter : ValueFormatter
{
    private InputBox inputBox => GetComponent<InputBox>()!;

    public override void OnValueChanged(object? value) => inputBox.AsFloat().Value = value as float? ?? 0;
}
