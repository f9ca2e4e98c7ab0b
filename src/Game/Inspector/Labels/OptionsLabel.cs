using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Inspector;

/// <summary>A heading with a button that lists what can be done with the rows beneath it.</summary>
public abstract class OptionsLabel : Component, IView
{
    private const float ButtonWidth = 36;
    private const float ButtonHeight = 32;

    private readonly List<Option> options = [];
    private RowLayout actionContainer = null!;
    private OldButton optionButton = null!;

    public Label Label { get; private set; } = null!;

    protected UiTheme Theme { get; } = UiTheme.Current;

    protected Shape Background { get; private set; } = null!;

    public void AddOption(string text, Action action)
    {
        options.Add(new Option(text, action));
        optionButton.SceneObject.Active = true;
    }

    /// <summary>Adds a separate button, to the left of the one that lists the options.</summary>
    public OldButton AddAction(string icon, Action action)
    {
        actionContainer.SceneObject.Active = true;
        return actionContainer.Add(FlatButton(icon)).WhenClicked(action);
    }

    void IView.Build()
    {
        this.AsRow(gap: 4,
            Label = Caption("").WithoutMarkup().Shrinking().Stretching(),
            actionContainer = Row(gap: 0).Hidden(),
            optionButton = FlatButton(GoogleIcons.more_vert).WhenClicked(ShowOptions).Hidden());
        Background = this.WithBackground(Color.Clear, Theme.FieldRadius).GetComponent<Shape>()!;
        Dress();
    }

    /// <summary>Gives the label its size and colours, and whatever else it holds.</summary>
    protected abstract void Dress();

    private OldButton FlatButton(string icon)
    {
        var button = PushButton(icon, null, new ButtonLook(Color.Clear, Theme.Text), Theme.CaptionText)
            .SizedForIcon(ButtonWidth, ButtonHeight);
        button.Depth = 0;

        // Left out of keyboard navigation, so that Tab goes from field to field.
        button.Navigable = false;

        // BackgroundOff is the background colour of a button that isn't pressed.
        button.StateChanged += () => button.BackgroundOff = button.State == SelectableState.Highlighted ? Theme.Line : Color.Clear;
        return button;
    }

    private async Task ShowOptions()
    {
        var chosen = await DialogUiManager.Instance.OptionsDialog(
            options, GoogleIcons.menu, "Options", static option => option.Text.ToUpperInvariant());
        chosen?.Action();
    }

    private sealed record Option(string Text, Action Action);
}
