/*
 * Puts a caption and a switch in one row and keeps no copy of the state: the value and the event
 * both pass straight through to the switch.
 */
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Inspector;

/// <summary>A switch with a caption. Setting the value in code raises the event too.</summary>
public sealed class BoolField : Component, IView, IUiBinding<bool>
{
    private Label caption = null!;
    private SwitchToggle toggle = null!;

    /// <summary>
    /// Handlers attach to the switch itself, which is null until Build has run, so subscribing
    /// earlier throws.
    /// </summary>
    public event Action<bool> OnValueChanged
    {
        add => toggle.OnValueChanged += value;
        remove => toggle.OnValueChanged -= value;
    }

    public bool Value
    {
        get => toggle.Value;
        set => toggle.Value = value;
    }

    public void HideCaption() => caption.Hidden();

    void IView.Build() => this.AsRow(gap: Space.Tiny,
            caption = Text("ENABLED", UiTheme.Current.FieldText).Sized(flexibleWidth: 1),
            toggle = View<SwitchToggle>())
        .Sized(height: UiTheme.Current.FieldHeight);
}
