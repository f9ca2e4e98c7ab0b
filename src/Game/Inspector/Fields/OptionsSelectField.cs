/*
 * Narrows a general select to texts: Build stores its typed view, and the list, the value and the
 * event all forward to that view, so using them before Build throws.
 */
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Inspector;

/// <summary>Picks one of several texts, or null. Setting the value in code raises the event too.</summary>
public sealed class OptionsSelectField : Component, IView, IUiBinding<string?>
{
    private Select<string?> selectTyped = null!;

    public event Action<string?> OnValueChanged
    {
        add => selectTyped.Value.OnValueChanged += value;
        remove => selectTyped.Value.OnValueChanged -= value;
    }

    public IEnumerable<string> Values
    {
        get => selectTyped.List.Value!;
        set => selectTyped.List.Value = value;
    }

    public string? Value
    {
        get => selectTyped.Value.Value;
        set => selectTyped.Value.Value = value;
    }

    void IView.Build()
    {
        var select = View<Select>();
        var keySize = UiTheme.Current.FieldHeight;
        selectTyped = select.As<string?>();
        select.Format = SelectFormatter.Formate;
        // The clear button assigns null through the Value property, the same path that code uses,
        // so listeners learn of the clearing without a separate call here.
        this.AsRow(gap: Space.Tiny,
            select,
            EditorButton(GoogleIcons.close).SizedForIcon(keySize + 4, keySize).WithTooltip("Clear").WhenClicked(() => Value = null));
    }
}
