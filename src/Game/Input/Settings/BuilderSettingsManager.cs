/*
 * Offers the level editor's stored options as bindings. The getters and setters reach through
 * Builder to the settings record, its snap settings and its backup settings, and write there
 * directly. Some stored fields are nullable, where null means that nothing has been chosen yet;
 * their getters supply the default. VisibleStateList is not a stored option but the list of values
 * from which VisibleStates is chosen.
 */
using Rollendra.Game.Ui;

namespace Rollendra.Game.Input;

/// <summary>The options of the level editor.</summary>
public sealed class BuilderSettingsManager : SettingsGroup
{
    /// <summary>
    /// Stands in only for a stored null. Any stored number, even 0, is passed on as it is.
    /// </summary>
    private const int NormalCellSize = 200;

    /// <summary>
    /// VisibleStateList gets its value from an initializer, which runs before this body, so the
    /// dependency can already use it. VisibleStates has to be assigned before DependsOn is called
    /// on it.
    /// </summary>
    public BuilderSettingsManager()
    {
        SearchEnabled = Option(() => Builder.SearchEnabled, value => Builder.SearchEnabled = value);
        MultiselectCategories = Option(() => Builder.MultiselectCategories, value => Builder.MultiselectCategories = value);
        GridCellSize = Option(() => Builder.GridCellSize ?? NormalCellSize, value => Builder.GridCellSize = value);
        // Reading an unset option doesn't store the default: the field stays null until the setter
        // runs. Unset means no outline here, but visible text for ShowText.
        ShowOutline = Option(() => Builder.ShowOutline ?? false, value => Builder.ShowOutline = value);
        ShowText = Option(() => Builder.ShowText ?? true, value => Builder.ShowText = value);
        PositionSnap = Option(() => Builder.SnapSettings.Position, value => Builder.SnapSettings.Position = value);
        RotationSnap = Option(() => Builder.SnapSettings.Rotation, value => Builder.SnapSettings.Rotation = value);
        ScaleSnap = Option(() => Builder.SnapSettings.Scale, value => Builder.SnapSettings.Scale = value);
        // Hands out the stored list itself, so a change made inside that list changes the settings
        // without going through the setter.
        Bindings = Option(() => Builder.Bindings, value => Builder.Bindings = value);
        // The setter copies the states into a new list, so a lazy sequence is evaluated once and
        // later changes to the caller's collection don't reach the settings.
        VisibleStates = Option<IEnumerable<PrefabState>>(() => Builder.VisibleStates, value => Builder.VisibleStates = [.. value]);

        // Refresh the choice when the list of states changes. Both properties belong to this object, so no owner has to be given.
        VisibleStates.DependsOn(VisibleStateList, owner: null);

        AutoSave = Option(() => Builder.Backup.AutoSave, value => Builder.Backup.AutoSave = value);
        AutoSaveMinutes = Option(() => Builder.Backup.AutoSaveMinutes, value => Builder.Backup.AutoSaveMinutes = value);
        Revisions = Option(() => Builder.Backup.Revisions, value => Builder.Backup.Revisions = value);
        MaterialPreviewRenderType = Option(() => Builder.MaterialPreviewRenderType, value => Builder.MaterialPreviewRenderType = value);
    }

    public PropertyBinding<bool> SearchEnabled { get; }
    public PropertyBinding<bool> MultiselectCategories { get; }
    public PropertyBinding<int> GridCellSize { get; }
    public PropertyBinding<bool> ShowOutline { get; }
    public PropertyBinding<bool> ShowText { get; }
    public PropertyBinding<float> PositionSnap { get; }

    /// <summary>In degrees.</summary>
    public PropertyBinding<float> RotationSnap { get; }
    public PropertyBinding<float> ScaleSnap { get; }

    /// <summary>The editor's keys.</summary>
    public PropertyBinding<List<BindAction>> Bindings { get; }

    /// <summary>All states that a block of the palette can have.</summary>
    public PropertyBinding<IEnumerable<PrefabState>> VisibleStateList { get; } = new(static () => Utils.GetEnumValues<PrefabState>());

    /// <summary>The states whose blocks the palette shows.</summary>
    public PropertyBinding<IEnumerable<PrefabState>> VisibleStates { get; }
    public PropertyBinding<bool> AutoSave { get; }
    public PropertyBinding<float> AutoSaveMinutes { get; }

    /// <summary>How many backups are kept.</summary>
    public PropertyBinding<int> Revisions { get; }
    public PropertyBinding<MaterialPreviewRenderType> MaterialPreviewRenderType { get; }

    /// <summary>
    /// Fetched anew each time, so that the options follow the record when loading replaces it.
    /// </summary>
    private static BuilderSettings Builder => Settings.BuilderSettings;
}
