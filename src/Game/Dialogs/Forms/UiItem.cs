using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Dialogs;

/// <summary>A row of a generated form, with a label and a control for the type of the item's value.</summary>
public sealed class UiItem : Component, IView
{
    private const float SidePadding = 25;
    private const float LabelHeight = 72;
    private const float StackedControlHeight = 300;

    private readonly UiTheme theme = UiTheme.Current;
    private RowLayout payloadContainer = null!;

    public Label Label { get; private set; } = null!;

    public void SetItem(IConfigItem configItem)
    {
        using var usage = theme.MakeCurrent();
        Label.Text = configItem.Name;
        if (configItem.Expandable || configItem.OptionsControl == OptionsControlType.EditList) return;
        payloadContainer.Holds(configItem.Values.Count > 0 ? ChoiceFor(configItem) : ControlFor(configItem));
    }

    /// <summary>Places the label beside the control, or above it.</summary>
    public void SetOrientation(bool isHorizontal)
    {
        // Remove the previous layout. Otherwise, the sizes that the new one doesn't set would still apply.
        foreach (var element in new Component[] { this, Label, payloadContainer })
            if (element.GetComponent<LayoutElement>() is { } layoutElement) DestroyNow(layoutElement);
        DestroyNow(GetComponent<LayoutGroup>());

        var padding = new Padding(SidePadding, 0);
        if (isHorizontal)
            this.AsRow(gap: 0, Label.Stretching(), payloadContainer.Stretching(share: 2)).Padded(padding).Sized(height: LabelHeight);
        else
            this.AsColumn(gap: 0, Label.Sized(height: LabelHeight), payloadContainer.Sized(height: StackedControlHeight)).Padded(padding);
    }

    void IView.Build() => this.AsRow(theme.Gap,
            Label = Caption("").WithoutMarkup().Shrinking().Stretching(),
            payloadContainer = Row().Stretching(2))
        .Sized(height: theme.IsEditor ? theme.FieldHeight : theme.RowHeight);

    private static ListView ChoiceFor(IConfigItem item)
    {
        ArgumentOutOfRangeException.ThrowIfNotEqual(item.OptionsControl, OptionsControlType.Switchbox);
        var list = ListView.Choice().As<object?>();
        list.List.Value = item.Values;
        Bind(list.Value, item);
        return list.Backing;
    }

    /// <summary>Creates the control that edits values of the item's type. Returns null for unsupported types.</summary>
    private static Component? ControlFor(IConfigItem item)
    {
        if (item.Type == typeof(bool)) return View<SwitchToggle>().With(toggle => Bind(toggle, item));
        if (item.Type == typeof(string)) return View<InputBox>().With(box => Bind(box, item));
        if (item.Type == typeof(float)) return View<InputBox>().With(box => Bind(box.AsFloat(), item));
        if (item.Type == typeof(int)) return View<InputBox>().With(box => Bind(box.AsInt(), item));
        return item.Type == typeof(Uri) ? AddressBox(item) : null;
    }

    private static void Bind<T>(IUiBinding<T> control, IConfigItem item) =>
        new PropertyBinding<T>(() => item.Value is T typed ? typed : default!, written => item.Value = written).BindProperty(control);

    /// <summary>
    /// Creates an input box for URLs. It isn't updated from the property while the user types, because <see cref="Uri"/> normalizes its
    /// text: it would add a slash after the host name before the user has finished typing.
    /// </summary>
    private static InputBox AddressBox(IConfigItem item)
    {
        var box = View<InputBox>();
        box.Value = (item.Value as Uri)?.AbsoluteUri ?? "";
        var check = box.AddValidator<FuncValidator>();
        check.Func = static text => Uri.TryCreate(text, UriKind.Absolute, out _);
        check.Message = "Not an address";

        // Only raised for text that the validator has accepted.
        box.OnValueChanged += text => item.Value = new Uri(text, UriKind.Absolute);
        return box;
    }
}
