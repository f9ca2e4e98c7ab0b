/*
 * Uses the label's text as the only store for the value, so reading returns exactly what was last
 * shown.
 */
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Inspector;

/// <summary>A text that looks like a field, but can't be edited.</summary>
public sealed class StringReadonlyField : Component, IView, IUiBinding<string>
{
    private Label text = null!;

    /// <summary>
    /// Handlers are dropped, since the user can't change the text.
    /// </summary>
    public event Action<string> OnValueChanged
    {
        add { }
        remove { }
    }

    public string Value
    {
        get => text.Text;
        // Null is shown, and read back, as "".
        set => text.Text = value ?? "";
    }

    void IView.Build() => this.AsField(
        text = Text("", UiTheme.Current.FieldText, UiTheme.Current.MutedText).WithoutMarkup().Shrinking().Stretching());
}
