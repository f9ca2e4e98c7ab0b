using Rollendra.Engine.Ui;

namespace Rollendra.Game.Ui;

/// <summary>Writes a value into the label that it sits on.</summary>
public sealed class TextFormatter : ValueFormatter
{
    /// <summary>The value's own text in capitals, unless another is given.</summary>
    public Func<object?, string> Format = static value => value?.ToString()?.ToUpperInvariant() ?? "";

    public override void OnValueChanged(object? value) => GetComponent<Label>()!.Text = Format(value);
}
