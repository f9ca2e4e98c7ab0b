using Rollendra.Engine.Editing;
using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>
/// The core of the level editor: holds the open level, the open section (the level itself or a group) and the selection. The section's
/// blocks are the children of this component's object. Don't add other children, because all of them are saved.
/// </summary>
public sealed partial class BuilderManager : Component
{
    private const string Root = LevelBlockSource.RootId;

    /// <summary>Set by the scene, like the two fields below.</summary>
    public EditorTools tools = null!;
    public LevelPreviewSnapshot levelPreviewSnapshot = null!;
    public BuilderBackup backup = null!;

    private readonly Stack<string> sections = [];
    private SceneObject? selected;

    /// <summary>True while <see cref="Select"/> runs: the selection events that the tools then raise must be ignored.</summary>
    private bool ignoreDeselectCall;

    /// <summary>The last loaded or saved state of the section, to detect changes. Null if none is open or if loading failed.</summary>
    private TreeNode<SerializedBlock>? cachedGroup;

    public BuilderManager()
    {
        BreadCrumpts = new(GetBreadCrumbs);
        LoadedSections = new(() => sections);
        SelectedPrefab = new(() => selected is { IsAlive: true } ? selected : null, Select);
    }

    /// <summary>Raised when blocks were added or removed, or another section was opened. Passes the parent object of all blocks.</summary>
    public event Action<SceneObject>? OnHierarchyGanged;

    /// <summary>Raised when the user should see a message. Passes its icon, title and text.</summary>
    public event Action<string, string, string>? OnMessage;

    public event Action? OnLoaded;

    /// <summary>Raised when the open section was closed, also if another one is opened immediately afterwards.</summary>
    public event Action? OnClosed;

    /// <summary>Null outside the editor.</summary>
    public static BuilderManager Instance => SceneManager.FindByTag(Tags.InGameEditor)?.GetComponent<BuilderManager>()!;

    public Context DataLayer => Context.Instance;

    public ScopeLogger Logger { get; } = new();

    public PropertyBinding<IEnumerable<string>> BreadCrumpts { get; }

    /// <summary>Navigation history: the open section on top, and below it the sections that it was opened from.</summary>
    public PropertyBinding<Stack<string>> LoadedSections { get; }

    public PropertyBinding<SceneObject?> SelectedPrefab { get; }

    public Level? Level { get; private set; }

    /// <summary>"root" for the level itself, else the id of a group.</summary>
    public string Section { get; private set; } = Root;

    /// <summary>Recreated each time a section is loaded. Null if no section is open, or if the level's blocks couldn't be read.</summary>
    public PrefabProvider PrefabProvider { get; private set; } = null!;

    /// <summary>Whether a section is open and was loaded completely. Otherwise, it can't be edited, saved or backed up.</summary>
    public bool IsLoaded => cachedGroup is not null;

    public bool IsRoot => Section == Root;

    /// <summary>Camera position and selection before a group was opened. Restored when the user returns to the level.</summary>
    public EditorBookmark? ViewBeforeGroup { get; private set; }

    public LevelSerializer Seriliazer { get; } = new();

    public LevelDeserializer Deserializer => PrefabProvider.Deserializer;

    /// <summary>Materials, scripts and files of the section. Available even if loading failed, so that they can be repaired.</summary>
    public ResourceManager ResourceManager => PrefabProvider?.ResourceManager ?? Level!.ResourceManager!;

    public BlockGroup? CurrentBlockGroup => PrefabProvider?.BlockProvider.GetGroup(Section);

    /// <summary>All selectable blocks, in hierarchy order.</summary>
    public List<SceneObject> AllPrefabs =>
        [.. GetComponentsInChildren<GameObjectEditorHandler>().Select(handler => handler.SceneObject).Where(IsBlock)];

    public TreeNode<SerializedBlock> CurrentSnapshot() => Seriliazer.Serialize(SceneObject, ignoreRoot: true)!;

    /// <summary>Opens a level, or a group that it can use. Unsaved changes to the previously open section are lost.</summary>
    public void Load(Level level, string section)
    {
        if (section != Root) ViewBeforeGroup = EditorBookmark.Of(this) ?? ViewBeforeGroup;
        if (section == Root || level.Path != Level?.Path) sections.Clear();
        if (!sections.TryPeek(out var open) || open != section) sections.Push(section);
        Level = level;
        Section = section;
        try
        {
            Close();
            RefreshLevelAndCampaign();
            LevelSession.Settings.Section = section;
            LoadedSections.TriggerUpdate();
            Open();
        }
        catch (Exception error)
        {
            EngineLog.Exception(error, this);
            NotifyHierarchyChanged();
            OnMessage?.Invoke(GoogleIcons.error, "Unable to load the level", error.Message);
        }

        NotifyBreadcrumbsChanged();
    }

    public void Reload() => Load(Level!, Section);

    /// <summary>Returns to the section that this one was opened from. Skips sections that have been deleted since.</summary>
    public void LoadPrevious()
    {
        sections.TryPop(out _);
        while (sections.TryPeek(out var below) && IsDeleted(below)) sections.Pop();
        Load(Level!, sections.TryPeek(out var previous) ? previous : Root);
        ViewBeforeGroup?.Restore(this);

        bool IsDeleted(string section) => PrefabProvider is { } provider && provider.BlockProvider.GetGroup(section) is null;
    }

    /// <summary>Deletes the open group and returns to the previous section. If the level itself is open, deletes the whole level.</summary>
    public void Delete()
    {
        if (!IsRoot)
        {
            PrefabProvider.BlockProvider.Remove(PrefabProvider.BlockProvider.CardIdOf(CurrentBlockGroup!));
            LoadPrevious();
            return;
        }

        RefreshLevelAndCampaign();
        DataLayer.LevelManager.Delete(Level!);
        Unload();
    }

    /// <summary>Closes the level after its files have been deleted.</summary>
    public void Unload()
    {
        Level = null;
        LevelSession.Settings.Level = null;
        sections.Clear();
        Close();
        NotifyHierarchyChanged();
        LoadedSections.TriggerUpdate();
        NotifyBreadcrumbsChanged();
    }

    /// <summary>Whether the open section is the level itself, or a group that is used in it.</summary>
    public bool IsInLevel => IsRoot || PrefabProvider.PrefabManipulation.GetGroupParents(Section).Contains(Root);

    /// <summary>Closes the open group, opens the level, and converts a point from the group's coordinates to the level's.</summary>
    /// <returns>The point in the level, or null if the level contains no instance of the group.</returns>
    public Vector3? ReturnToLevel(Vector3 point)
    {
        if (IsRoot) return point;

        var groupId = Section;
        Load(Level!, Root);
        ViewBeforeGroup?.Restore(this);

        // The level may contain several instances of the group. Prefer a selected one, because the group was probably opened from there.
        var selectedBlocks = SelectedPrefab.Value?.GetComponentsInChildren<Block>() ?? [];
        var instance = selectedBlocks.Concat(GetComponentsInChildren<Block>()).FirstOrDefault(IsInstanceOfGroup);
        return instance?.Transform.TransformPoint(point);

        // Compare the groups instead of the ids, because a global group has two ids.
        bool IsInstanceOfGroup(Block block)
        {
            var palette = PrefabProvider?.BlockProvider;
            return block is { Group: true, ID: { } id } && palette?.GetGroup(id) == palette?.GetGroup(groupId);
        }
    }

    /// <summary>Called by the scene view when the selection has changed there, usually by a click.</summary>
    public void SelectedInScene(SceneObject? selected)
    {
        if (!ignoreDeselectCall) SelectedPrefab.Value = selected;
    }

    /// <summary>Runs an action. If it throws, writes the exception to the editor's log.</summary>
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

    /// <summary>Returns whether an object is a selectable block. Other objects, such as points of a curve, can be selected too.</summary>
    public static bool IsBlock(SceneObject item) =>
        item.GetComponent<GameObjectEditorHandler>() is { Selecatable: true } && item.GetComponent<BlockContext>() is not null;

    /// <summary>Removes all blocks and other data of the open section.</summary>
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

    /// <summary>Builds the blocks of the section and selects the first one.</summary>
    private void Open()
    {
        if (CameraManager.Instance is { } cameras) cameras.Background = Level!.BackgroundColor;

        // Set up the level's backups first, because they are needed if loading fails. A group's folder isn't known until later.
        if (IsRoot) backup.Setup(this, Level!.ResourceManager!.Storage, Level.RelativePath!);
        PrefabProvider = new PrefabProvider(Section, Logger, Level!);
        PrefabProvider.BlockProvider.OnGroupMoved += UpdateGroupId;
        if (!IsRoot) backup.Setup(this, CurrentBlockGroup!.Storage!, CurrentBlockGroup.RelativePath!);

        MoveChildrenHere(PrefabProvider.LoadAsRoot(Section));
        cachedGroup = CurrentSnapshot();

        // Batches all blocks that don't move, to draw them faster.
        LevelStage.Build(edited: true);
        NotifyHierarchyChanged();
        SelectedPrefab.Value = FindFirstLeafBlock();
        tools.FocusSelection();
        OnLoaded?.Invoke();
    }

    private void MoveChildrenHere(SceneObject oldParent)
    {
        // Keeping the world position causes rounding errors in every value, so only do it if the old parent was moved or scaled.
        var hasTransform = !oldParent.Transform.ToWorld.IsIdentity;
        foreach (var child in oldParent.Transform.Children()) child.SetParent(Transform, keepWorld: hasTransform);
        PrefabProvider.DestroyPrefab(oldParent);
    }

    /// <summary>Returns the first block. If that is a container with blocks, returns the first block in it, and so on.</summary>
    private SceneObject? FindFirstLeafBlock()
    {
        var current = Transform;
        while (current.Children().Find(child => IsBlock(child.SceneObject)) is { } firstChild) current = firstChild;
        return current == Transform ? null : current.SceneObject;
    }

    /// <summary>
    /// Updates the references to the open level and its campaign. If the level manager has reloaded them, the old objects can no longer be
    /// saved or deleted.
    /// </summary>
    private void RefreshLevelAndCampaign()
    {
        var session = LevelSession.Settings;
        if (DataLayer.LevelManager.Find(Level!) is { } found)
        {
            session.Campaign = found.Campaign;
            Level = found.Level;
        }

        session.Level = Level;
    }

    /// <summary>
    /// Called when a group of the level became a global one and got a new id. The files already contain that id. Updates the open blocks
    /// too, or the next save would restore the old id, which no longer exists. Ids are case-insensitive.
    /// </summary>
    private void UpdateGroupId(string oldId, string newId)
    {
        foreach (var block in GetComponentsInChildren<Block>(includeInactive: true))
            if (block.Group && block.ID.InvariantIgnore(oldId)) block.ID = newId;

        // The level's files were changed in the same way. Update the copy of the saved blocks, or this would count as an unsaved change.
        if (CurrentBlockGroup?.BlockSourceType == BlockSourceType.Level)
        {
            foreach (var item in cachedGroup!.AllChildren.Select(node => node.Item))
                if (item.Group && item.ID.InvariantIgnore(oldId)) item.ID = newId;
        }

        // Enumerating a stack starts at its top, so the ids have to be reversed before they are pushed again.
        var bottomToTop = sections.Reverse().Select(id => id.InvariantIgnore(oldId) ? newId : id).ToList();
        sections.Clear();
        foreach (var section in bottomToTop) sections.Push(section);
    }

    private void NotifyHierarchyChanged() => OnHierarchyGanged?.Invoke(SceneObject);

    private void NotifyBreadcrumbsChanged() => BreadCrumpts.TriggerUpdate();

    /// <summary>Selects an object, also in the scene view.</summary>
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
