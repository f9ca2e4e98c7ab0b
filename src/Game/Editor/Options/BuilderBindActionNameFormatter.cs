using Rollendra.Engine.Ui;
using Rollendra.Game.Input;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Shows the name of an editor shortcut, such as "FOCUS CAMERA", in the label on the same object.</summary>
public sealed class BuilderBindActionNameFormatter : ValueFormatter
{
    public override void OnValueChanged(object? value)
    {
        if (value is BindAction binding) GetComponent<Label>()!.Text = binding.action.SplitPascalCase().ToUpperInvariant();
    }
}
