using Rollendra.Engine.Editing;
using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>
/// The core of the level editor. It holds the open level, the open section (the level itself or a group) and the selection. The section's
/// blocks are the children of this component's object. Nothing else may be put there, because all children are saved.
/// </summary>
public sealed partial class BuilderManager : Component
{
    private const string Root = LevelBlockSource.RootId;

    /// <summary>Given by the scene.</summary>
    public EditorTools tools = null!;
    public LevelPreviewSnapshot levelPreviewSnapshot = null!;
    public BuilderBackup backup = null!;

    private readonly Stack<string> sections = [];
    private SceneObject? selected;

    /// <summary>Set while code changes the selection. The tools report that too, but only their reports of clicks count.</summary>
    private bool ignoreDeselectCall;

    /// <summary>The section as it was last loaded or saved; null while nothing is open, or if the section could not be loaded.</summary>
    private TreeNode<SerializedBlock>? cachedGroup;

    /// <summary>Where the author was in the level before opening a group, so that the editor can return there.</summary>
    private EditorBookmark? viewBeforeGroup;

    public BuilderManager()
    {
        BreadCrumpts = new(GetBreadCrumbs);
        LoadedSections = new(() => sections);
        SelectedPrefab = new(() => selected is { IsAlive: true } ? selected : null, Select);
    }

    /// <summary>Blocks were added or removed, or another section was opened. The argument is the root of all blocks.</summary>
    public event Action<SceneObject>? OnHierarchyGanged;

    /// <summary>Icon, title and text of something to tell the author.</summary>
    public event Action<string, string, string>? OnMessage;

    public event Action? OnLoaded;

    /// <summary>No section is open any longer; the next one may follow at once.</summary>
    public event Action? OnClosed;

    /// <summary>Null outside the editor.</summary>
    public static BuilderManager Instance => SceneManager.FindByTag(Tags.InGameEditor)?.GetComponent<BuilderManager>()!;

    public Context DataLayer => Context.Instance;

    public ScopeLogger Logger { get; } = new();

    public PropertyBinding<IEnumerable<string>> BreadCrumpts { get; }

    /// <summary>The open section on top, and below it those from which it was opened, so that the author can go back.</summary>
    public PropertyBinding<Stack<string>> LoadedSections { get; }

    public PropertyBinding<SceneObject?> SelectedPrefab { get; }

    public Level? Level { get; private set; }

    /// <summary>"root" for the level itself, else the id of a group.</summary>
    public string Section { get; private set; } = Root;

    /// <summary>Made anew by each load. Null while nothing is open, or if not even the section's definition could be read.</summary>
    public PrefabProvider PrefabProvider { get; private set; } = null!;

    /// <summary>Whether a section is open and complete. If not, nothing can be edited, saved or backed up.</summary>
    public bool IsLoaded => cachedGroup is not null;

    public bool IsRoot => Section == Root;

    public LevelSerializer Seriliazer { get; } = new();

    public LevelDeserializer Deserializer => PrefabProvider.Deserializer;

    /// <summary>Also available if the level could not be loaded, because one of its resources may be the reason.</summary>
    public ResourceManager ResourceManager => PrefabProvider?.ResourceManager ?? Level!.ResourceManager!;

    public BlockGroup? CurrentBlockGroup => PrefabProvider?.BlockProvider.GetGroup(Section);

    /// <summary>All blocks that can be selected, in the order of the hierarchy.</summary>
    public List<SceneObject> AllPrefabs =>
        [.. GetComponentsInChildren<GameObjectEditorHandler>().Select(handler => handler.SceneObject).Where(IsBlock)];

    public TreeNode<SerializedBlock> CurrentSnapshot() => Seriliazer.Serialize(SceneObject, ignoreRoot: true)!;

    /// <summary>Opens a section, and makes its level that of the session. Unsaved changes to the section that was open are lost.</summary>
    public void Load(Level level, string section)
    {
        if (section == Root || level.Path != Level?.Path) sections.Clear();
        if (!sections.TryPeek(out var open) || open != section) sections.Push(section);
        Level = level;
        Section = section;
        try
        {
            Close();
            RefreshRecords();
            LevelSession.Settings.Section = section;
            LoadedSections.TriggerUpdate();
            Open();
        }
        catch (Exception error)
        {
            EngineLog.Exception(error, this);
            OnHierarchyGanged?.Invoke(SceneObject);
            OnMessage?.Invoke(GoogleIcons.error, "Unable to load the level", error.Message);
        }

        BreadCrumpts.TriggerUpdate();
    }

    public void Reload() => Load(Level!, Section);

    /// <summary>Goes back to the section from which this one was opened, past those that were deleted since.</summary>
    public void LoadPrevious()
    {
        sections.TryPop(out _);
        while (sections.TryPeek(out var below) && IsDeleted(below)) sections.Pop();
        Load(Level!, sections.TryPeek(out var previous) ? previous : Root);
        viewBeforeGroup?.Restore(this);

        bool IsDeleted(string section) => PrefabProvider is { } provider && provider.BlockProvider.GetGroup(section) is null;
    }

    /// <summary>Deletes the open group and goes back. If the level itself is open, deletes the level; the session then has none.</summary>
    public void Delete()
    {
        if (!IsRoot)
        {
            PrefabProvider.BlockProvider.Remove(PrefabProvider.BlockProvider.CardIdOf(CurrentBlockGroup!));
            LoadPrevious();
            return;
        }

        RefreshRecords();
        DataLayer.LevelManager.Delete(Level!);
        Unload();
    }

    /// <summary>Closes the open level. Call it when the level's files are gone.</summary>
    public void Unload()
    {
        Level = null;
        LevelSession.Settings.Level = null;
        sections.Clear();
        Close();
        OnHierarchyGanged?.Invoke(SceneObject);
        LoadedSections.TriggerUpdate();
        BreadCrumpts.TriggerUpdate();
    }

    /// <summary>Whether the open section is the level itself, or a group that is used in it.</summary>
    public bool IsInLevel => IsRoot || PrefabProvider.PrefabManipulation.GetGroupParents(Section).Contains(Root);

    /// <summary>Goes back from a group to the level.</summary>
    /// <param name="point">A point in the open section.</param>
    /// <returns>The same point in the level: in the copy from which the group was opened, or else in the first copy.</returns>
    public Vector3? ReturnToLevel(Vector3 point)
    {
        if (IsRoot) return point;

        var groupId = Section;
        Load(Level!, Root);
        viewBeforeGroup?.Restore(this);

        // The selected block comes first, because the group was probably opened from there.
        var selectedBlocks = SelectedPrefab.Value?.GetComponentsInChildren<Block>() ?? [];
        var copy = selectedBlocks.Concat(GetComponentsInChildren<Block>()).FirstOrDefault(IsCopyOfGroup);
        return copy?.Transform.TransformPoint(point);

        bool IsCopyOfGroup(Block block)
        {
            var catalogue = PrefabProvider?.BlockProvider;
            return block is { Group: true, ID: { } id } && catalogue?.GetGroup(id) == catalogue?.GetGroup(groupId);
        }
    }

    /// <summary>Called when a click in the view has changed the selection.</summary>
    public void SelectedInScene(SceneObject? selected)
    {
        if (!ignoreDeselectCall) SelectedPrefab.Value = selected;
    }

    /// <summary>Runs an action. If it throws, the error goes into the editor's log.</summary>
    public void LogException(Action callback, string? actionName = null)
    {
        try
        {
            callback();
        }
        catch (Exception error)
        {
            Logger.LogError(error, actionName ?? error.Message);
        }
    }

    /// <summary>Not everything that can be selected is a block: the points of a curve aren't.</summary>
    public static bool IsBlock(SceneObject item) =>
        item.GetComponent<GameObjectEditorHandler>() is { Selecatable: true } && item.GetComponent<BlockContext>() is not null;

    /// <summary>Empties the editor, so that another section can be opened.</summary>
    private void Close()
    {
        cachedGroup = null;
        PrefabProvider = null!;
        backup.Stop();
        SelectedPrefab.Value = null;
        tools.ClearHistory();
        Transform.DestroyChildren(immediate: true);
        LevelModels.ReleaseUnshown();
        OnClosed?.Invoke();
    }

    /// <summary>Builds the blocks of the section, and selects the first of them.</summary>
    private void Open()
    {
        if (CameraManager.Instance is { } cameras) cameras.Background = Level!.BackgroundColor;

        // Comes first, because the backups are needed most when the level's own file is damaged and can't be loaded.
        if (IsRoot) backup.Setup(this, Level!.ResourceManager!.Storage, Level.RelativePath!);
        PrefabProvider = new PrefabProvider(Section, Logger, Level!);
        PrefabProvider.BlockProvider.OnGroupMoved += UpdateGroupId;
        if (!IsRoot) backup.Setup(this, CurrentBlockGroup!.Storage!, CurrentBlockGroup.RelativePath!);

        TakeChildren(PrefabProvider.LoadAsRoot(Section));
        cachedGroup = CurrentSnapshot();
        StillWorld.Gather(edited: true);
        OnHierarchyGanged?.Invoke(SceneObject);
        SelectedPrefab.Value = FindFirstLeafBlock();
        tools.FocusSelection();
        OnLoaded?.Invoke();
    }

    private void TakeChildren(SceneObject built)
    {
        // Converting to world coordinates and back would leave rounding errors in every value, so this is avoided where possible.
        var isPlaced = !built.Transform.ToWorld.IsIdentity;
        foreach (var child in built.Transform.Children()) child.SetParent(Transform, keepWorld: isPlaced);
        PrefabProvider.DestroyPrefab(built);
    }

    /// <summary>Returns the first block or, if that is a container, the first block in it, and so on.</summary>
    private SceneObject? FindFirstLeafBlock()
    {
        var current = Transform;
        while (current.Children().Find(child => IsBlock(child.SceneObject)) is { } firstChild) current = firstChild;
        return current == Transform ? null : current.SceneObject;
    }

    /// <summary>Gets the present records of the level and its campaign. The catalogue replaces them whenever it reloads.</summary>
    private void RefreshRecords()
    {
        var session = LevelSession.Settings;
        if (DataLayer.LevelManager.Find(Level!) is { } found)
        {
            session.Campaign = found.Campaign;
            Level = found.Level;
        }

        session.Level = Level;
    }

    /// <summary>Gives a group its new id in the open blocks too, not just in the stored ones, or the next save would lose it.</summary>
    private void UpdateGroupId(string oldId, string newId)
    {
        foreach (var block in GetComponentsInChildren<Block>(includeInactive: true))
            if (block.Group && block.ID.InvariantIgnore(oldId)) block.ID = newId;

        // The stored blocks of a level have changed in the same way, so this isn't an unsaved change.
        if (CurrentBlockGroup?.BlockSourceType == BlockSourceType.Level)
        {
            foreach (var item in cachedGroup!.AllChildren.Select(node => node.Item))
                if (item.Group && item.ID.InvariantIgnore(oldId)) item.ID = newId;
        }

        // A stack lists its top first, so its items are pushed again in reverse order.
        var bottomToTop = sections.Reverse().Select(id => id.InvariantIgnore(oldId) ? newId : id).ToList();
        sections.Clear();
        foreach (var section in bottomToTop) sections.Push(section);
    }

    /// <summary>Tells the tools about a new selection, and ignores what they report because of that.</summary>
    private void Select(SceneObject? item)
    {
        selected = item;
        ignoreDeselectCall = true;
        try
        {
            tools.Select(item);
        }
        finally
        {
            ignoreDeselectCall = false;
        }
    }

    private IEnumerable<string> GetBreadCrumbs()
    {
        if (CurrentBlockGroup is not { } group || LevelSession.Settings is not { Campaign: { } campaign, Level: { } level }) return [];

        var groupName = group.Name ?? Section;
        if (group.BlockSourceType == BlockSourceType.Global) return [groupName];
        return IsRoot ? [campaign.Name!, level.Name!] : [campaign.Name!, level.Name!, groupName];
    }
}
