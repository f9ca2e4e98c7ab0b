/*
 * Fills a column of input widgets from a level and assembles a new level from them when the value
 * is read. Build() creates the widgets, so it has to run before the value is set, and the value
 * has to be set before it is read, because the getter also takes data from the level that was last
 * assigned. Edits stay in the widgets until then. The thumbnail and export buttons work on that
 * assigned level and on the scene open in the builder.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Inspector;
using Rollendra.Game.Ui;
using static Rollendra.Game.Editor.FormParts;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>The form for a level's settings. Taking a thumbnail and exporting take effect even if the form is then cancelled.</summary>
public sealed class EditLevelSettings : Form<Level>, IView
{
    /// <summary>
    /// Each new picture is stored under this one name in the level's texture storage.
    /// </summary>
    private const string ThumbnailFile = "thumbnail.jpg";

    /// <summary>
    /// The level last passed to Setup(). It supplies what no widget holds, such as the random seed,
    /// and the storage for the thumbnail.
    /// </summary>
    private Level level = null!;
    private InputBox name = null!;
    private InputBox author = null!;
    private InputBox description = null!;
    private ListView type = null!;
    private ColorBox background = null!;
    private ColorBox ui = null!;
    private SwitchToggle locked = null!;
    private SwitchToggle lockedHidden = null!;
    private SwitchToggle isMenu = null!;
    private ResourcePicker themePath = null!;
    private TexturePicker textureField = null!;
    private EditLevelTimes levelTimesEditor = null!;
    private LevelEffectsEditor effectEditor = null!;

    public override Level Value
    {
        // Each read creates another object and leaves the assigned level in place. The seed is
        // carried over, whereas the version becomes that of the running application. Any setting
        // omitted here would be lost when the form's value replaces the level.
        get => new()
        {
            Name = name.Value,
            ThumbnailPath = textureField.Value,
            LevelType = ChosenType,
            Author = author.TextOrNone(),
            Description = description.TextOrNone(),
            BackgroundColor = background.Value,
            UiColor = ui.Value,
            Locked = locked.Value,
            LockedHidden = lockedHidden.Value,
            IsMenu = isMenu.Value,
            ThemePath = themePath.Value,
            Effects = effectEditor.Effects,
            LevelTimes = levelTimesEditor.Value,
            RngSeed = level.RngSeed,
            Version = Application.Version,
        };
        set => Setup(value);
    }

    protected override int Width => WideForm;

    /// <summary>The selected type or, if none is selected, the level's current type.</summary>
    private LevelType ChosenType
    {
        get
        {
            var chosen = type.As<LevelType>().Value.Value;
            // Zero means that nothing is selected. For example, a level of type 2 stays type 2 if
            // the list reports 0, but becomes type 3 if it reports 3.
            return chosen == 0 ? level.LevelType : chosen;
        }
    }

    void IView.Build() => this.AsWideForm(
        FormColumn(
            FormLine("NAME", name = FileNameBox()),
            FormLine("AUTHOR", author = View<InputBox>()),
            FormLine("DESCRIPTION", description = View<InputBox>()),
            FormLine("LEVEL TYPE", type = ListView.Choice().Stretching()),
            FormLine("THEME", themePath = ResourcePicker.ForSounds().Stretching()),
            FormLine("BACKGROUND", background = View<ColorBox>().Stretching()),
            FormLine("UI COLOR", ui = View<ColorBox>().Stretching()),
            FormLine("LOCKED", locked = View<SwitchToggle>()),
            FormLine("LOCKED HIDDEN", lockedHidden = View<SwitchToggle>()),
            FormLine("MENU LEVEL", isMenu = View<SwitchToggle>()),
            FormButton(GoogleIcons.file_download, "EXPORT").WithTooltip("Write the level as a 3D model").WhenClickedOnce(ExportZozeZiviv)),
        FormColumn(
            FormSection("THUMBNAIL", textureField = View<TexturePicker>(),
                EditorButton(GoogleIcons.photo_camera).Named("Take Thumbnail").WithTooltip("Take a picture of the start")
                    .WhenClicked(() => BuilderManager.Instance.WarnSave(TakeThumbnail))
                    .With(key => key.Interactable = BuilderManager.Instance is { IsRoot: true })),
            levelTimesEditor = View<EditLevelTimes>(),
            effectEditor = View<LevelEffectsEditor>()));

    private void Setup(Level level)
    {
        this.level = level;
        name.Value = level.Name ?? "";
        author.Value = level.Author ?? "";
        description.Value = level.Description ?? "";
        // The binding starts from a value instead of referring to the level's property, so a new
        // choice reaches a level only through ChosenType.
        type.EnumBind(new PropertyBinding<LevelType>(value: level.LevelType));
        background.Value = level.BackgroundColor;
        ui.Value = level.UiColor;
        locked.Value = level.Locked;
        lockedHidden.Value = level.LockedHidden;
        isMenu.Value = level.IsMenu;
        themePath.ResourceManager = level.ResourceManager!;
        themePath.Value = level.ThemePath;
        textureField.FileScope = level.Path;
        textureField.Value = level.ThumbnailPath;
        levelTimesEditor.Value = level.LevelTimes;
        effectEditor.Setup(level);
    }

    /// <summary>
    /// Uses the colour currently in the form, even if it isn't saved yet.
    /// </summary>
    private void TakeThumbnail() => BuilderManager.Instance.levelPreviewSnapshot.TakeSnapshot(
        picture => DialogUiManager.CheckError("Cannot save thumbnail", () => StoreThumbnail(picture)), background: background.Value);

    private void StoreThumbnail(Texture2D picture)
    {
        // Write the file through the storage to update its cache. Otherwise, the menu would still show the old thumbnail.
        level.ResourceManager!.TextureStorage.Write(ThumbnailFile, picture);
        // The picture arrives through a callback, when the form may already be closed. The file is
        // written regardless, but the field is updated only while the form exists.
        if (IsAlive) textureField.Value = ThumbnailFile;
    }

    private void ExportZozeZiviv() => DialogUiManager.CheckError("Cannot export ZozeZiviv", () =>
    {
        // The folder is named after the assigned level, not after text typed since. If exporting
        // or writing throws, neither the message nor the file browser appears.
        var folder = ExportFolder.Write(level.Name!, ExportZozeziviv.Export());

        // Show a message as well: the file browser may open behind a full-screen window, or not at all.
        Toasts.Instance.Left.Show(GoogleIcons.check, "Exported", "Level successfully exported", duration: 4);
        Utils.OpenInExplorer(folder);
    });
}
