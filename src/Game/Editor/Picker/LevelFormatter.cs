using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Shows a level's name in the label on the same object.</summary>
public sealed class LevelFormatter : ValueFormatter
{
    public override void OnValueChanged(object? value) =>
        GetComponent<Label>()!.Text = (value as Level)?.Name?.ToUpperInvariant() ?? "-- SELECT LEVEL --";
}
