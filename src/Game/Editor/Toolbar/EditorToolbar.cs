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

/// <summary>The bar across the top of the editor: its keys, what they do, and the way to the open section.</summary>
public sealed class EditorToolbar : Component, IView
{
    public const float Height = 80;

    private OldButton Back = null!;
    private Breadcrumbs Breadcrumps = null!;
    private GroupAttributes GroupAttributes = null!;

    /// <summary>Opens and closes the error console.</summary>
    public OldButton Errors { get; private set; } = null!;

    private static BuilderManager Builder => BuilderManager.Instance;

    void IView.Build() => this.Across(0, Height).Backed(UiTheme.Current.Ground).AsRow(Space.Medium,
        Row(
            MakeKey("Menu", GoogleIcons.menu).Does(() => BuilderUi.Instance.ShowAvailableLevels(force: false)),
            Back = MakeKey("Back", GoogleIcons.arrow_back).Does(() => Builder.WarnSave(Builder.LoadPrevious)).Hidden(),
            MakeKey("Save", GoogleIcons.save).Does(() => Builder.SaveLevel()),
            MakeKey("Play", GoogleIcons.play_arrow).With(ButtonLook.Confirm.Apply).Does(() => Builder.WarnSave(BuilderUi.PlayeLevel))),
        MakeTabs(
            Tab.Create(GoogleIcons.flag, Row(
                MakeKey("Add", GoogleIcons.add).Does(() => Builder.WarnSave(AddLevel)),
                MakeKey("Edit", GoogleIcons.edit).Does(() => LevelEditing.Run(Builder)),
                MakeKey("Delete", GoogleIcons.delete).Does(AskToDelete),
                MakeKey("Backup", GoogleIcons.restore).Does(RestoreBackup))),
            Tab.Create(GoogleIcons.widgets, Row(
                EditMaterials.Attach(MakeKey("Materials", GoogleIcons.palette)),
                EditScripts.Attach(MakeKey("Scripts", GoogleIcons.code)),
                OpenResourceFolder.Attach(MakeKey("Folder", GoogleIcons.folder)),
                MakeKey("Upload", GoogleIcons.file_upload).Does(() => Builder.WarnSave(Upload))))),
        Row(
            MakeKey("Options", GoogleIcons.settings).Does(() => NavigationManager.Instance.Go(BuilderUi.Instance.settings)),
            Errors = MakeKey("Errors", GoogleIcons.error)),
        Row(gap: Space.Small,
            Breadcrumps = View<Breadcrumbs>(),
            GroupAttributes = View<GroupAttributes>()).Stretching(),
        MakeKey("Exit", GoogleIcons.exit_to_app).Does(() => Builder.WarnSave(LevelLoader.Instance.LoadMenu)))
        .Padded(new Padding(Space.Small, 0, Space.Small, Style.WorkLipHeight));

    protected override void Awake()
    {
        Breadcrumps.boldText = Style.Caption with { Size = 28 };
        Breadcrumps.lightText = Style.Body;
        Builder.BreadCrumpts.BindProperty(Breadcrumps);
        Builder.BreadCrumpts.Subscribe(this, _ => GroupAttributes.Value = Builder.Section);
        Builder.LoadedSections.Subscribe(this, sections => Back.SceneObject.Active = sections.Count > 1);
    }

    private static OldButton MakeKey(string name, string icon) => WorkKey(icon).Named(name);

    private static TabManager MakeTabs(params Tab[] tabs) =>
        TabManager.Create(tabs).With(manager => manager.SceneObject.AddComponent<BuilderMenuIcons>().tabManager = manager);

    private static void AddLevel() => Toasts.LogError("Cannot add level", () =>
    {
        // A shared group may be edited from a campaign that can't be changed.
        var catalogue = Builder.DataLayer.LevelManager;
        var campaign = catalogue.GetCampaign(LevelSession.Settings.Campaign?.Name) is { Writable: true } own ? own : catalogue.MiscCampaign;
        Builder.Load(catalogue.CreateLevel(campaign).Level, LevelBlockSource.RootId);
    });

    private static void Upload() => SceneManager.Find<UploadDialog>()!.Upload();

    private static void AskToDelete()
    {
        if (!Builder.IsRoot) Delete();
        else
        {
            DialogUiManager.Instance.Show(GoogleIcons.delete, "WARNING", "This action permanently deletes the level".ToUpperInvariant(),
                yes: Delete, yesIcon: GoogleIcons.check, noIcon: GoogleIcons.clear);
        }
    }

    private static void Delete() => Toasts.LogError("Cannot delete", () =>
    {
        Builder.Delete();
        if (Builder.Level is null) BuilderUi.Instance.ShowAvailableLevels(force: true);
    });

    private static async Task RestoreBackup()
    {
        var dialogs = DialogUiManager.Instance;
        var backup = Builder.backup;
        var (path, _) = await dialogs.FilterDialog(backup.Revisions, revision => TimeText(revision.Number), width: 1200, limit: 10_000);
        if (path is null || await dialogs.WarningYesNoCancelAsync("Do you want to override the current builder state") is not true) return;
        Toasts.LogError("Cannot restore backup", () => Builder.OverrideSection(backup.LoadBackup(path)));
    }

    private static string TimeText(long unixSeconds) =>
        DateTimeOffset.FromUnixTimeSeconds(Math.Min(unixSeconds, DateTimeOffset.MaxValue.ToUnixTimeSeconds()))
            .ToString("dddd, MMM dd yyyy HH:mm:ss", CultureInfo.InvariantCulture);
}
