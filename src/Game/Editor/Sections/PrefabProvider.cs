using Rollendra.Engine.Editing;
using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;

namespace Rollendra.Game.Editor;

/// <summary>Creates the blocks of the open section (the level or a group), saves them, and provides the palette of blocks to add.</summary>
public sealed partial class PrefabProvider
{
    private static readonly Color missingColor = Color.Rgb(0xFF4545);

    private readonly string section;
    private readonly Level level;

    /// <summary>The ids of the open section and of all groups that contain it. None of these can be placed in the section.</summary>
    private readonly HashSet<string> cyclicDependency;

    /// <summary>Set while <see cref="Save"/> writes the open section, to ignore the event that this raises.</summary>
    private bool isSavingOpenSection;

    /// <summary>Loads the palette of the level. Throws an exception if the level is too large.</summary>
    public PrefabProvider(string section, ILogger logger, Level level)
    {
        this.section = section;
        this.level = level;
        Deserializer = new LevelDeserializer(logger);

        // Frees the memory that was used by the previous level, and checks the size of this one.
        LevelSizeCheck.FreeMemoryAndCheck(level);
        BlockProvider = new BlockProvider(logger, level);
        PrefabManipulation = new PrefabManipulation(BlockProvider);
        ResourceManager = SectionOf(section).Resource ?? level.ResourceManager!;
        cyclicDependency = PrefabManipulation.GetGroupParents(section);
        cyclicDependency.Add(SectionOf(section).Id);
        BlockProvider.OnBlocksChanged += () =>
        {
            if (!isSavingOpenSection) OnPrefabsChanged?.Invoke();
        };
    }

    /// <summary>Raised when the palette has to be refreshed.</summary>
    public event Action? OnPrefabsChanged;

    public BlockGuidManager GuidManager { get; } = new();

    /// <summary>The resources of the open group if it has its own, otherwise those of the level.</summary>
    public ResourceManager ResourceManager { get; }

    public LevelDeserializer Deserializer { get; }

    public LevelSerializer Serializer { get; } = new();

    public BlockProvider BlockProvider { get; }

    public PrefabManipulation PrefabManipulation { get; }

    /// <summary>Creates all blocks of a section, as children of a new object.</summary>
    public SceneObject LoadAsRoot(string blockId)
    {
        var definition = SectionOf(blockId);
        var root = Build(definition.Block!, GuidManager, definition.Resource);
        RegisterObjectInEditor(root);
        return root;
    }

    /// <summary>Creates the block or group that a card of the palette represents.</summary>
    /// <param name="placeholder">Whether the object is only needed to render a thumbnail. It then isn't added to the section.</param>
    public Block CreatePrefabFromId(string id, bool placeholder)
    {
        var definition = Definition(id);
        if (!placeholder && IsShared) RefuseGroupOfLevel(definition);
        var prefab = definition.IsGroup
            ? BuildPlacedGroup(definition)
            : Build(definition.Block!, placeholder ? new BlockGuidManager() : GuidManager, definition.Resource);
        prefab.Name = definition.Name ?? id;
        if (!placeholder)
        {
            // A group keeps its own resources. A single block, which Build() has already registered, has to use those of the section.
            if (definition.IsGroup) RegisterGuid(prefab);
            else UseSectionResources([prefab], prefab);
        }

        RegisterObjectInEditor(prefab);
        return prefab.GetComponent<Block>()!;
    }

    /// <summary>Prepares new blocks for the editor: makes them selectable and disables their behaviour.</summary>
    public void RegisterObjectInEditor(SceneObject obj)
    {
        AddEditorHandlers(obj, selectable: true);
        EditorBehaviour.Freeze(obj);
    }

    /// <summary>Adds a fragment to an existing block, and initializes it as if it had been loaded with the block.</summary>
    public void AddFragment(SceneObject block, Func<SceneObject, Component> add)
    {
        var context = block.GetComponent<BlockContext>()!;
        var resources = context.ResourceManager ?? ResourceManager;
        var before = block.GetComponents<BlockFragment>();
        try
        {
            add(block);
            foreach (var fragment in block.GetComponents<BlockFragment>().Except(before))
            {
                fragment.Setup(resources.MaterialProvider, resources.ScriptProvider, context.BlockGuidManager, context.Logger);
                fragment.OnBuild(isBuilder: true);
            }
        }
        finally
        {
            // Even if the fragment couldn't be initialized, its component exists and must not run in the editor.
            EditorBehaviour.Freeze(block);
        }
    }

    /// <summary>Makes an object selectable, and the blocks in it if it's a container. Parts of a block can't be selected.</summary>
    public void AddEditorHandlers(SceneObject levelGeometry, bool selectable)
    {
        levelGeometry.GetOrAddComponent<GameObjectEditorHandler>().Selecatable = selectable;
        if (selectable) levelGeometry.GetOrAddComponent<TransformFragment>();

        var isContainer = Block.IsContainer(levelGeometry);
        if (selectable && !isContainer) AddDotIfInvisible(levelGeometry);
        for (var i = 0; i < levelGeometry.Transform.ChildCount; i++)
        {
            var child = levelGeometry.Transform.GetChild(i).SceneObject;
            AddEditorHandlers(child, selectable && isContainer && !LevelSerializer.IsHelper(child));
        }
    }

    /// <summary>Saves the children of an object as the blocks of a section.</summary>
    public void Save(SceneObject group, string sectionId)
    {
        var content = Serializer.Serialize(group, ignoreRoot: true)!;
        LevelSizeCheck.Check(level, BlockProvider, SectionOf(sectionId), content);

        // Saving the open section changes no thumbnails: the palette contains neither this section nor the groups around it.
        isSavingOpenSection = sectionId == section;
        try
        {
            BlockProvider.Save(content, sectionId);
        }
        finally
        {
            isSavingOpenSection = false;
        }
    }

    /// <summary>Whether the open section is a global group, which can be used in all levels.</summary>
    private bool IsShared => SectionOf(section).BlockSourceType == BlockSourceType.Global;

    /// <summary>Throws an exception if a palette entry places a group that only exists in this level.</summary>
    private void RefuseGroupOfLevel(BlockGroup entry)
    {
        if (FindGroupPlacedBy(entry) is not { BlockSourceType: BlockSourceType.Level } group) return;

        throw new InvalidOperationException($"Other levels use the open group, and have no [{group.Name}]. "
            + "\"Create Global Block\" in the menu of its card gives it to them.");
    }

    private BlockGroup Definition(string id) => BlockProvider.Get(id) ?? throw DoesNotExist(id);

    private BlockGroup SectionOf(string id) => BlockProvider.GetGroup(id) ?? throw DoesNotExist(id);

    private static ArgumentException DoesNotExist(string id) => new($"Block [{id}] does not exist.");

    private SceneObject Build(TreeNode<SerializedBlock> tree, BlockGuidManager guids, ResourceManager? own = null) =>
        Deserializer.Deserialize(tree, BlockProvider, guids, own ?? ResourceManager, removeElementFragments: false);

    private SceneObject BuildPlacedGroup(BlockGroup definition)
    {
        var placedGroup = new SerializedBlock { ID = definition.Id, Group = true };
        return Build(new TreeNode<SerializedBlock>(placedGroup), new BlockGuidManager());
    }

    /// <param name="wanted">The preferred GUID. If it's null or taken, the object gets a new one.</param>
    private void RegisterGuid(SceneObject item, string? wanted = null)
    {
        item.GetOrAddComponent<BlockContext>().BlockGuidManager = GuidManager;
        if (wanted is not null && GuidManager.GetGameObject(wanted) is null) GuidManager.SetGuid(wanted, item);
        else GuidManager.Register(item);
    }

    /// <summary>If a block has nothing visible that the user could click on, adds a dot.</summary>
    private static void AddDotIfInvisible(SceneObject block)
    {
        if (block.GetComponentsInChildren<Renderer>().Exists(static renderer => !renderer.ShowsParticles)) return;

        var dot = block.GetOrAddComponent<OverlayPoint>();
        if (block.GetComponent<MissingTemplate>() is not null || block.GetComponent<Block>() is { Group: true }) dot.Color = missingColor;
    }
}
