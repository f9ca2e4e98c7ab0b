using Rollendra.Engine.Ui;
using Rollendra.Game.Input;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Writes what an editor's shortcut does into the label on the same object: "FOCUS CAMERA".</summary>
public sealed class BuilderBindActionNameFormatter : ValueFormatter
{
    public override void OnValueChanged(object? value)
    {
        if (value is BindAction binding) GetComponent<Label>()!.Text = binding.action.SplitPascalCase().ToUpperInvariant();
    }
}
