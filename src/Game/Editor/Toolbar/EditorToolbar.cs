/*
 * Builds the editor's top bar and connects its buttons to BuilderManager, whose state the commands
 * read when they are clicked. Build has to run before Awake, because Awake binds the widgets that
 * Build stores in fields. Back, Play, Add, Upload and Exit don't act directly but hand their work
 * to WarnSave as a callback. Adding a level and restoring a backup run inside Toasts.LogError.
 */
using System.Globalization;
using Rollendra.Engine.Ui;
using Rollendra.Game.Blocks;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Race;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using Rollendra.Game.Workshop;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>The toolbar at the top of the editor, with buttons for its main commands and the path of the open section.</summary>
public sealed class EditorToolbar : Component, IView
{
    public const float Height = 80;

    private OldButton Back = null!;
    private Breadcrumbs Breadcrumps = null!;
    private GroupAttributes GroupAttributes = null!;

    /// <summary>The button that opens and closes the error console.</summary>
    public OldButton Errors { get; private set; } = null!;

    /// <summary>
    /// Looked up on each use, so the click handlers don't hold on to the instance from the time
    /// when the toolbar was built.
    /// </summary>
    private static BuilderManager Builder => BuilderManager.Instance;

    private static Padding Margin => new(Space.Small, 0, Space.Small, Style.EditorLipHeight);

    /// <summary>Creates a second exit button in the same place, for a dialog that covers the toolbar and can't be cancelled.</summary>
    public static Component MakeLoneExit() => Row(MakeExit().Named("Lone Exit")).Aligned(Corner.Right).Padded(Margin).AcrossTop(0, Height);

    /// <summary>
    /// Back starts hidden, and the subscription in Awake decides when it appears.
    /// </summary>
    void IView.Build() => this.AcrossTop(0, Height).WithBackground(UiTheme.Current.Ground).AsRow(Space.Medium,
        Row(
            MakeButton("Menu", GoogleIcons.menu, "Open a level").WhenClicked(() => BuilderUi.Instance.ShowAvailableLevels(force: false)),
            Back = MakeButton("Back", GoogleIcons.arrow_back, "Leave the group")
                .WhenClicked(() => Builder.WarnSave(Builder.LoadPrevious)).Hidden(),
            MakeButton("Save", GoogleIcons.save, "Save the level").WhenClicked(() => Builder.SaveLevel()),
            MakeButton("Play", GoogleIcons.play_arrow, "Play the level").With(ButtonLook.Confirm.Apply)
                .WhenClicked(() => Builder.WarnSave(() => BuilderUi.PlayeLevel()))),
        MakeTabs(
            MakeTab(GoogleIcons.flag, "Buttons for the level", Row(
                MakeButton("Add", GoogleIcons.add, "New level").WhenClickedOnce(() => Builder.WarnSave(AddLevel)),
                MakeButton("Edit", GoogleIcons.edit, "Level settings").WhenClicked(() => LevelEditing.Run(Builder)),
                MakeButton("Delete", GoogleIcons.delete, "Delete the open level or group").WhenClicked(AskToDelete),
                MakeButton("Backup", GoogleIcons.restore, "Restore a backup").WhenClicked(RestoreBackup))),
            MakeTab(GoogleIcons.widgets, "Buttons for its files", Row(
                EditMaterials.Attach(MakeButton("Materials", GoogleIcons.palette, "Edit materials")),
                EditScripts.Attach(MakeButton("Scripts", GoogleIcons.code, "Edit scripts")),
                OpenResourceFolder.Attach(MakeButton("Folder", GoogleIcons.folder, "Show the folder")),
                MakeButton("Upload", GoogleIcons.file_upload, "Upload to the workshop").WhenClicked(() => Builder.WarnSave(Upload))))),
        Row(
            MakeButton("Options", GoogleIcons.settings, "Editor options")
                .WhenClicked(() => NavigationManager.Instance.Go(BuilderUi.Instance.settings)),
            Errors = MakeButton("Errors", GoogleIcons.error, "Show errors")),
        Row(gap: Space.Small,
            Breadcrumps = View<Breadcrumbs>(),
            GroupAttributes = View<GroupAttributes>()).Stretching(),
        MakeExit()).Padded(Margin);

    protected override void Awake()
    {
        Breadcrumps.boldText = Style.Caption with { Size = 28 };
        Breadcrumps.lightText = Style.Body;
        Builder.BreadCrumpts.BindProperty(Breadcrumps);
        // The breadcrumbs only signal that the section changed. Its id comes from Builder.
        Builder.BreadCrumpts.Subscribe(this, _ => GroupAttributes.Value = Builder.Section);
        // With one loaded section there is nothing to go back to. With two, such as a level and a
        // group opened from it, the button appears.
        Builder.LoadedSections.Subscribe(this, sections => Back.SceneObject.Active = sections.Count > 1);
    }

    private static OldButton MakeButton(string name, string icon, string tooltip) => EditorButton(icon).Named(name).WithTooltip(tooltip);

    private static OldButton MakeExit() =>
        MakeButton("Exit", GoogleIcons.exit_to_app, "Leave the editor").WhenClicked(() => Builder.WarnSave(LevelLoader.Instance.LoadMenu));

    private static Tab MakeTab(string icon, string tooltip, Component buttons) =>
        Tab.Create(icon, buttons).With(tab => tab.Header.WithTooltip(tooltip));

    /// <summary>
    /// The open tabs are saved by position, so reordering the tabs or inserting one applies saved
    /// flags to different tabs.
    /// </summary>
    private static TabManager MakeTabs(params Tab[] tabs) =>
        TabManager.Create(tabs).With(manager => manager.SceneObject.AddComponent<BuilderMenuIcons>().tabManager = manager);

    private static void AddLevel() => Toasts.LogError("Cannot add level", () =>
    {
        // The current campaign may be read-only, if one of its levels was opened to edit a global group. Then add the level to "Misc".
        var levelManager = Builder.DataLayer.LevelManager;
        var current = levelManager.GetCampaign(LevelSession.Settings.Campaign?.Name);
        // The pattern also fails for null, so a level goes to MiscCampaign too if no current
        // campaign is found.
        var campaign = current is { Writable: true } ? current : levelManager.MiscCampaign;
        // The root id opens the new level itself, not a group.
        Builder.Load(levelManager.CreateLevel(campaign).Level, LevelBlockSource.RootId);
    });

    /// <summary>
    /// Relies on the scene containing an UploadDialog.
    /// </summary>
    private static void Upload() => SceneManager.Find<UploadDialog>()!.Upload();

    /// <summary>
    /// The root is checked first, so that a group is only offered for deletion while one is open.
    /// With neither, the click does nothing.
    /// </summary>
    private static void AskToDelete()
    {
        if (Builder.IsRoot) DeleteQuestion.Ask("the level", Delete);
        else if (Builder.CurrentBlockGroup is { } group) DeleteQuestion.Ask(group, Delete);
    }

    private static void Delete()
    {
        Builder.Delete();
        // This check has to follow the deletion, because it looks at what is left. If no level is
        // open any more, the user gets the list to choose another.
        if (Builder.Level is null) BuilderUi.Instance.ShowAvailableLevels(force: true);
    }

    /// <summary>Lets the user choose a backup, and replaces the open section by it.</summary>
    private static async Task RestoreBackup()
    {
        var dialogs = DialogUiManager.Instance;
        // Kept in a variable across the dialogs, so that the chosen path is loaded from the same
        // backup whose revisions were listed.
        var backup = Builder.backup;
        var (path, _) = await dialogs.FilterDialog(backup.Revisions, revision => TimeText(revision.Number), width: 1200, limit: 10_000);
        if (path is null) return;

        var isAgreed = await dialogs.WarningYesNoCancelAsync("Do you want to override the current builder state");
        // Any answer but yes leaves the section as it is. The backup is loaded inside the
        // callback, before the override starts, so a failure to load it is reported and replaces
        // nothing.
        if (isAgreed is true) Toasts.LogError("Cannot restore backup", () => Builder.OverrideSection(backup.LoadBackup(path)));
    }

    /// <summary>
    /// Formats the time in UTC with English names, so 0 gives "Thursday, Jan 01 1970 00:00:00".
    /// FromUnixTimeSeconds throws for times after the year 9999, so larger numbers are cut to its
    /// last second, and one odd revision can't break the list.
    /// </summary>
    private static string TimeText(long unixSeconds) =>
        DateTimeOffset.FromUnixTimeSeconds(Math.Min(unixSeconds, DateTimeOffset.MaxValue.ToUnixTimeSeconds()))
            .ToString("dddd, MMM dd yyyy HH:mm:ss", CultureInfo.InvariantCulture);
}
