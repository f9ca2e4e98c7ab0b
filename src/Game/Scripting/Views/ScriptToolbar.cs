using Rollendra.Engine.Ui;
using Rollendra.Game.Editor;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Scripting;

/// <summary>Toolbar of the script editor, with its buttons and the path of the open script.</summary>
public sealed class ScriptToolbar : Component, IView
{
    public OldButton openButton = null!;
    public OldButton addButton = null!;
    public OldButton saveButton = null!;
    public OldButton deleteButton = null!;
    public OldButton exploreButton = null!;
    public OldButton closeButton = null!;

    private OldButton errors = null!;
    private RowLayout info = null!;
    private Label folder = null!;
    private Label file = null!;

    /// <summary>Shows the path of the open script. If it's too long, the beginning is cut off.</summary>
    public void ShowPath(string? path)
    {
        path = path?.Replace('\\', '/') ?? "";
        var lastSlash = path.LastIndexOf('/');
        folder.Text = path[..Math.Max(lastSlash, 0)];
        file.Text = path.Length > 0 ? "/" + path[(lastSlash + 1)..] : "";
    }

    /// <summary>Adds the buttons that open the error console and the side panel.</summary>
    public void ShowButtonsOf(GraphEditorUi canvas)
    {
        canvas.errorListUi.Connect(errors, errorCount: new ErrorConsoleButton(errors));
        info.Holds(canvas.sidePanel);
    }

    void IView.Build() => this.AcrossTop(0, EditorToolbar.Height).WithBackground(UiTheme.Current.Ground).AsRow(Space.Medium,
        Row(
            openButton = EditorButton(GoogleIcons.folder_open).Named("Open").WithTooltip("Open a script"),
            addButton = EditorButton(GoogleIcons.add).Named("New").WithTooltip("New script"),
            saveButton = EditorButton(GoogleIcons.save).Named("Save").WithTooltip("Save the script"),
            deleteButton = EditorButton(GoogleIcons.delete).Named("Delete").WithTooltip("Delete the script")),
        Row(
            exploreButton = EditorButton(GoogleIcons.folder).Named("Folder").WithTooltip("Show the folder"),
            errors = EditorButton(GoogleIcons.error).Named("Errors").WithTooltip("Show errors")),
        Row(gap: 0,
                folder = Text("", Style.Body, UiTheme.Current.MutedText).WithoutMarkup()
                    .With(label => label.Overflow = TextOverflow.CutStart),
                file = Text("", Style.Caption with { Size = Style.Body.Size }).WithoutMarkup())
            .Stretching().With(title => title.SceneObject.AddComponent<Mask>()),
        Row(gap: Space.Small,
            info = Row(),
            closeButton = EditorButton(GoogleIcons.exit_to_app).Named("Exit").WithTooltip("Back to the level")))
        .Padded(new Padding(Space.Small, 0, Space.Small, Style.EditorLipHeight));

    /// <summary>
    /// Removes the focus from a button after a mouse click. Otherwise, the Return key would press the button again instead of adding a
    /// node.
    /// </summary>
    protected override void Update()
    {
        if (!EventSystem.Navigating && EventSystem.Selected?.GetComponentInParent<ScriptToolbar>() is not null) EventSystem.Select(null);
    }
}
