using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Inspector;

/// <summary>Writes the name of a picked block into the label on the same object.</summary>
public sealed class GameObjectFieldFormatter : ValueFormatter
{
    public override void OnValueChanged(object? value) =>
        GetComponent<Label>()!.Text = value is (object, string text) ? text.ToUpperInvariant() : "NONE";
}
