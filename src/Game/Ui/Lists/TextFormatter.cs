using Rollendra.Engine.Ui;

namespace Rollendra.Game.Ui;

/// <summary>Shows the value as text, in the label on the same object.</summary>
public sealed class TextFormatter : ValueFormatter
{
    /// <summary>Returns a value's text. By default, that is its ToString() in capitals.</summary>
    public Func<object?, string> Format = static value => value?.ToString()?.ToUpperInvariant() ?? "";

    public override void OnValueChanged(object? value) => GetComponent<Label>()!.Text = Format(value);
}
