/*
 * Shows one sheet at a time between a bar of choices at the top and a report line at the bottom.
 * Choosing a sheet calls Show, which removes the former content, makes the sheet's theme current
 * and calls its build function with this gallery. The sheets in turn call Tell and Telling to
 * write to the report line.
 */
using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Tools.Galleries;

/// <summary>Every control in each theme, and every form of the dialogs. The line at the bottom shows what they report.</summary>
public sealed class WidgetGallery : Component, IView
{
    public const string SceneName = "Widget Gallery";

    private const float BarHeight = 92;

    /// <summary>
    /// The first three share one build function, and their looks differ by the theme that is
    /// current when it runs. The dialogs use a copy of the play theme with another ground.
    /// </summary>
    private static readonly Sheet[] sheets =
    [
        new("PLAY", UiTheme.Play, ControlSheet.Build),
        new("WORK", UiTheme.Editor, ControlSheet.Build),
        new("PAPER", UiTheme.Paper, ControlSheet.Build),
        new("DIALOGS", UiTheme.Play with { Ground = Style.Ink3 }, DialogSheet.Build),
        new("EDITOR", UiTheme.Editor, EditorSheet.Build),
        new("FIELDS", UiTheme.Editor, FieldSheet.Build),
    ];

    private Shape ground = null!;
    private Label answer = null!;
    /// <summary>
    /// Null until the first sheet is shown.
    /// </summary>
    private Component? shown;

    public static void Build()
    {
        View<WidgetGallery>();
        // The sheet of dialogs reaches the toasts through their Instance, so the scene needs them
        // too.
        View<Toasts>();
    }

    public void Tell(string what, object? value) => answer.Text = $"{what}: {TextOf(value)}";

    /// <summary>Shows each new value of a control in the line at the bottom.</summary>
    public TControl Telling<TControl, T>(TControl control, string what, IUiBinding<T> value)
    {
        value.OnValueChanged += changed => Tell(what, changed);
        return control;
    }

    /// <summary>Columns of equal width that scroll together.</summary>
    public static Component Columns(params Component[] columns) => Scroll(
        Row(gap: Space.Medium, [.. columns.Select(column => column.Stretching())]).Aligned(Corner.TopLeft).Padded(Space.Medium));

    void IView.Build()
    {
        var choice = ListView.Choice(sheet => ((Sheet)sheet!).Name).As<Sheet>();
        this.OnLayer(UiLayer.Race).Holds(
            Box(Style.Ink0).Fill(),
            ground = Box(Style.Ink1).Fill(bottom: BarHeight, top: BarHeight),
            Row(choice.Backing.Stretching(), ExitButton.Attach(PushButton(GoogleIcons.exit_to_app, null).SizedForIcon(80, 52)))
                .AcrossTop(0, BarHeight, margin: Space.Medium),
            answer = Text("", Style.SmallButton, align: TextAlign.Center)
                .WithoutMarkup().Shrinking().AcrossBottom(0, BarHeight, Space.Medium));
        choice.List.Value = sheets;
        choice.Value.OnValueChanged += Show;
        // Show reads the sheet's theme without a null check, so the choice must not become empty.
        choice.Backing.AllowSwitchOff = false;
    }

    /// <summary>
    /// Text has to come before the sequences, because a string is also a sequence of characters.
    /// Items are converted by the same rules: a list of "edit" and null gives ["edit", none].
    /// </summary>
    private static string TextOf(object? value) => value switch
    {
        null => "none",
        string text => $"\"{text}\"",
        System.Collections.IEnumerable values => $"[{string.Join(", ", values.Cast<object?>().Select(TextOf))}]",
        _ => $"{value}",
    };

    private void Show(Sheet sheet)
    {
        // Destruction comes later, so the old sheet is hidden at once and does not show through
        // the new one.
        if (shown is not null) DestroyLater(shown.Hidden().SceneObject);
        // The two holds end in reverse order: first the theme goes back, then the delayed Awake
        // calls are released.
        using var hold = Waking.DeferAwake();
        using var usage = sheet.Theme.MakeCurrent();
        ground.Color = sheet.Theme.Ground;
        shown = ground.Add(sheet.Build(this)).Fill();
        // Cleared last, because controls may already report while the sheet is being built.
        answer.Text = "";
    }

    private sealed record Sheet(string Name, UiTheme Theme, Func<WidgetGallery, Component> Build);
}
