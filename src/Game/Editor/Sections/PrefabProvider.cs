using Rollendra.Engine.Editing;
using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;

namespace Rollendra.Game.Editor;

/// <summary>Builds the blocks of the open section (the level or a group) for editing, and stores them again.</summary>
public sealed partial class PrefabProvider
{
    private static readonly Color missingColor = Color.Rgb(0xFF4545);

    private readonly string section;
    private readonly Level level;

    /// <summary>The section and all groups that contain it: placing one of them would put a group into itself.</summary>
    private readonly HashSet<string> cyclicDependency;

    private bool savingSection;

    /// <summary>Reads the catalogue of the level, and finds out which groups the section must not contain.</summary>
    public PrefabProvider(string section, ILogger logger, Level level)
    {
        this.section = section;
        this.level = level;
        Deserializer = new LevelDeserializer(logger);
        LevelSizeCheck.MakeRoomAndCheck(level);
        BlockProvider = new BlockProvider(logger, level);
        PrefabManipulation = new PrefabManipulation(BlockProvider);
        ResourceManager = SectionOf(section).Resource ?? level.ResourceManager!;
        cyclicDependency = PrefabManipulation.GetGroupParents(section);
        cyclicDependency.Add(SectionOf(section).Id);
        BlockProvider.OnBlocksChanged += () =>
        {
            if (!savingSection) OnPrefabsChanged?.Invoke();
        };
    }

    /// <summary>The palette has to be refreshed.</summary>
    public event Action? OnPrefabsChanged;

    public BlockGuidManager GuidManager { get; } = new();

    /// <summary>The section's own, or else the level's.</summary>
    public ResourceManager ResourceManager { get; }

    public LevelDeserializer Deserializer { get; }

    public LevelSerializer Serializer { get; } = new();

    public BlockProvider BlockProvider { get; }

    public PrefabManipulation PrefabManipulation { get; }

    /// <summary>Builds a whole section below one new object.</summary>
    public SceneObject LoadAsRoot(string blockId)
    {
        var definition = SectionOf(blockId);
        var root = Build(definition.Block!, GuidManager, definition.Resource);
        RegisterObjectInEditor(root);
        return root;
    }

    /// <summary>Builds the block or group with this id.</summary>
    /// <param name="placeholder">For a block that is only built for a picture: it gets no GUID in the section.</param>
    public Block CreatePrefabFromId(string id, bool placeholder)
    {
        var definition = Definition(id);
        if (!placeholder && IsShared && FindGroupPlacedBy(definition) is { BlockSourceType: BlockSourceType.Level } group)
        {
            throw new InvalidOperationException($"Other levels use the open group, and have no [{group.Name}]. "
                + "\"Create Global Block\" in the menu of its card gives it to them.");
        }

        var prefab = definition.IsGroup
            ? BuildPlacedGroup(definition)
            : Build(definition.Block!, placeholder ? new BlockGuidManager() : GuidManager, definition.Resource);
        prefab.Name = definition.Name ?? id;
        if (!placeholder)
        {
            if (definition.IsGroup) RegisterGuid(prefab);
            else UseSectionResources([prefab], prefab);
        }

        RegisterObjectInEditor(prefab);
        return prefab.GetComponent<Block>()!;
    }

    /// <summary>Makes what was just built fit for editing: it can be clicked, and nothing in it runs.</summary>
    public void RegisterObjectInEditor(SceneObject obj)
    {
        AddEditorHandlers(obj, selectable: true);
        EditorBehaviour.Freeze(obj);
    }

    /// <summary>Gives a block one more fragment, as if it had been loaded with it.</summary>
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
            EditorBehaviour.Freeze(block);
        }
    }

    /// <summary>Blocks in a container can be selected one by one. A block or a placed group can only be selected as a whole.</summary>
    public void AddEditorHandlers(SceneObject levelGeometry, bool selectable)
    {
        levelGeometry.GetOrAddComponent<GameObjectEditorHandler>().Selecatable = selectable;
        if (selectable) levelGeometry.GetOrAddComponent<TransformFragment>();

        var isContainer = Block.IsContainer(levelGeometry);
        if (selectable && !isContainer) MarkIfUnseen(levelGeometry);
        for (var i = 0; i < levelGeometry.Transform.ChildCount; i++)
        {
            var child = levelGeometry.Transform.GetChild(i).SceneObject;
            AddEditorHandlers(child, selectable && isContainer && !LevelSerializer.IsHelper(child));
        }
    }

    /// <summary>Stores all below the object as the content of a section.</summary>
    public void Save(SceneObject group, string sectionId)
    {
        var content = Serializer.Serialize(group, ignoreRoot: true)!;
        LevelSizeCheck.Check(level, BlockProvider, SectionOf(sectionId), content);

        // No card shows the open section or anything that contains it, so their pictures can stay.
        savingSection = sectionId == section;
        try
        {
            BlockProvider.Save(content, sectionId);
        }
        finally
        {
            savingSection = false;
        }
    }

    /// <summary>Whether the open section is a global group, which all levels can use.</summary>
    private bool IsShared => SectionOf(section).BlockSourceType == BlockSourceType.Global;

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

    /// <summary>Registers an object in the section's GUID map.</summary>
    /// <param name="wanted">The GUID that the object gets if it's free.</param>
    private void RegisterGuid(SceneObject item, string? wanted = null)
    {
        item.GetOrAddComponent<BlockContext>().BlockGuidManager = GuidManager;
        if (wanted is not null && GuidManager.GetGameObject(wanted) is null) GuidManager.SetGuid(wanted, item);
        else GuidManager.Register(item);
    }

    /// <summary>A block that draws nothing gets a dot, or nobody could click it.</summary>
    private static void MarkIfUnseen(SceneObject block)
    {
        if (block.GetComponentsInChildren<Renderer>().Exists(static renderer => !renderer.ShowsParticles)) return;

        var dot = block.GetOrAddComponent<OverlayPoint>();
        if (block.GetComponent<MissingTemplate>() is not null || block.GetComponent<Block>() is { Group: true }) dot.Color = missingColor;
    }
}
