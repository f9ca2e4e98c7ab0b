/*
 * Lets a label stand in wherever a string binding is expected. Reads and writes go straight to the
 * label, so no second copy of the text can get out of step. The label has to be set before `Value`
 * is used, by building the view or by one of the factory methods.
 */
using System.Globalization;
using Rollendra.Engine.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>Shows the text of a bound property. The user can't edit it.</summary>
public sealed class TextBox : Component, IView, IUiBinding<string>
{
    public event Action<string> OnValueChanged
    {
        // Handlers are dropped, because nothing here ever raises a change.
        add { }
        remove { }
    }

    public Label Label { get; private set; } = null!;

    public string Value
    {
        get => Label.Text;
        set => Label.Text = value;
    }

    /// <summary>
    /// Created on first use, then reused. Text that isn't a whole number reads as 0, so "12" gives
    /// 12, but "1.5" gives 0.
    /// </summary>
    public IUiBinding<int> AsInt => field ??= this.Filter<string, int>(
        text => int.TryParse(text, CultureInfo.InvariantCulture, out var number) ? number : 0,
        number => number.ToString(CultureInfo.InvariantCulture));

    public static TextBox AddTo(Label label) => label.SceneObject.AddComponent<TextBox>().With(box => box.Label = label);

    /// <summary>Makes a text box that looks like a field.</summary>
    public static TextBox Framed()
    {
        var box = Element<TextBox>();
        box.AsField(box.Label = Text("", UiTheme.Current.FieldText).WithoutMarkup().Shrinking().Stretching());
        return box;
    }

    void IView.Build() => this.AsRow(gap: 0, Label = Text().WithoutMarkup().Shrinking());
}
