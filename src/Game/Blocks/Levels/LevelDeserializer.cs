using DynamicFactory =
    Rollendra.Game.Blocks.CaseInsensitiveDictionary<System.Func<Rollendra.Engine.Scene.SceneObject, Rollendra.Engine.Scene.Component>>;

namespace Rollendra.Game.Blocks;

/// <summary>
/// Builds live blocks from a stored tree. Levels may be edited by hand or come from strangers, so whatever can't be built is reported and
/// replaced by a placeholder, and the rest of the level is built all the same.
/// </summary>
public class LevelDeserializer(ILogger logger)
{
    /// <summary>How many fragments can be added to one block. Each searches all the others, so very many would be slow.</summary>
    private const int MaxFragments = 100;

    /// <summary>A level with more faults isn't loaded, since each takes time to report. Even a huge level may have one per block.</summary>
    private const int MaxFaults = 12_000;

    private const int MaxNameLength = 100;

    private static Dictionary<string, Prefab>? prefabs;

    public ILogger Logger { get; } = logger;

    private int Faults => (Logger as ScopeLogger)?.Logs.Count ?? 0;

    /// <summary>All templates by their ids. If two had the same id, no level could be loaded, so a test checks the ids.</summary>
    public static Dictionary<string, Prefab> Prefabs => prefabs ??= FindPrefabs();

    /// <param name="removeElementFragments">True for playing: removes the components that only the editor needs.</param>
    public virtual SceneObject Deserialize(
        TreeNode<SerializedBlock> levelBlocks, IBlockProvider blockProvider, BlockGuidManager guidManager, ResourceManager resourceManager,
        bool removeElementFragments = true)
    {
        LevelBudget.Current.Logger = Logger;
        var build = new LevelBuild(blockProvider, Logger, forEditor: !removeElementFragments);
        var root = build.Build(levelBlocks, guidManager, resourceManager);
        foreach (var fragment in root.GetComponentsInChildren<BlockFragment>())
            TryOrLog(fragment, () => fragment.OnBuild(!removeElementFragments));
        if (removeElementFragments)
            foreach (var fragment in root.GetComponentsInChildren<EditorBlockFragment>(includeInactive: true))
                EngineObject.DestroyNow(fragment);

        var faultLimit = Faults + MaxFaults;
        AddFragments(root, build.Nodes, faultLimit);
        LoadBlock(root, build.Nodes, faultLimit);
        foreach (var fragment in root.GetComponentsInChildren<BlockFragment>()) TryOrLog(fragment, fragment.OnLoaded);
        if (!removeElementFragments) KeepUnknownAttributes(build.Nodes);
        return root;
    }

    /// <summary>Adds the fragments that the attributes name, and then loads all fragments of this one object.</summary>
    public static void LoadWithDynamic(
        SceneObject gameObject, Dictionary<string, string> attributes, DynamicFactory dynamicFactory, ILogger logger)
    {
        AddDynamicComponents(gameObject, attributes, dynamicFactory, logger);
        LoadAttributes(gameObject, attributes, logger);
    }

    /// <summary>What an author can add to a block: the dynamic fragments, and each script by its name.</summary>
    public static DynamicFactory DynamicComponents(ScriptProvider scriptProvider)
    {
        var all = new DynamicFactory();
        foreach (var (name, add) in BlockFragment.DynamicComopnents) all[name] = add;
        foreach (var name in scriptProvider.Scripts.Keys) all[name] = Scripting.ScriptGraphFragment.FromGraph(name);
        return all;
    }

    /// <summary>The names from the object upwards, without the root. Long names are cut, since many faults may be reported.</summary>
    public static string GetPath(SceneObject gameObject)
    {
        var names = gameObject.Transform.GetParents(includeItself: true).Select(parent => parent.Name.Truncate(MaxNameLength)).ToList();
        var isRoot = names.Count == 1;
        return string.Join('/', isRoot ? names : names.SkipLast(1));
    }

    /// <summary>
    /// Gives each block the fragments that its file names. Done for the whole tree before any value is loaded, since a block may refer to a
    /// sensor or mover of a later one.
    /// </summary>
    private void AddFragments(SceneObject item, OrderedDictionary<SceneObject, SerializedBlock> nodes, int faultLimit)
    {
        ThrowIfFaultsExceed(faultLimit);
        var node = nodes.GetValueOrDefault(item);
        if (node is { Group: true })
        {
            var group = item.AddComponent<Block>();
            group.ID = node.ID;
            group.Group = true;
            item.AddComponent<TransformFragment>();
            item.AddComponent<CompositeRenderFragment>();
        }

        if (node is not null && item.GetComponent<Block>() is not null)
            AddDynamicComponents(item, node.Attributes, BlockFragment.DynamicComopnents, Logger);
        for (var i = 0; i < item.Transform.ChildCount; i++) AddFragments(item.Transform.GetChild(i).SceneObject, nodes, faultLimit);
    }

    /// <summary>
    /// Sets the stored values of a block and of all below it. Children come first, so that the blocks inside a group are complete before
    /// the group sets their attributes.
    /// </summary>
    private void LoadBlock(SceneObject item, OrderedDictionary<SceneObject, SerializedBlock> nodes, int faultLimit)
    {
        ThrowIfFaultsExceed(faultLimit);
        for (var i = 0; i < item.Transform.ChildCount; i++) LoadBlock(item.Transform.GetChild(i).SceneObject, nodes, faultLimit);
        if (!nodes.TryGetValue(item, out var node) || item.GetComponent<Block>() is null) return;

        if (node.Group && ExposeFragment.Of(item) is { } exposed) item.AddComponent<ConnectorFragment>().Target = exposed;
        LoadAttributes(item, node.Attributes, Logger);
    }

    private void ThrowIfFaultsExceed(int faultLimit)
    {
        if (Faults > faultLimit) throw new InvalidDataException($"The level has more than {MaxFaults} faults.");
    }

    /// <summary>Adds the fragments that the stored attributes belong to and that the block doesn't have yet.</summary>
    private static void AddDynamicComponents(
        SceneObject block, Dictionary<string, string> attributes, DynamicFactory dynamicFactory, ILogger logger)
    {
        if (attributes.Count == 0 || block.GetComponent<MissingTemplate>() is not null) return;

        // Keys have the form "fragment_index_attribute". Several fragments may have the same name, and differ in the index.
        var storedFragments = attributes.Keys.Select(key => key.Split('_', 3)).Where(parts => parts.Length == 3)
            .Select(parts => (Name: parts[0], Index: parts[1])).Distinct();
        var existingNames = block.GetComponents<BlockFragment>().Select(fragment => fragment.Name.Replace(" ", "").ToLowerInvariant())
            .Append(ConnectorFragment.FragmentName);
        var missingNames = storedFragments.Select(fragment => fragment.Name).ExceptWithDuplicates(existingNames);

        var budget = LevelBudget.Current;
        foreach (var (index, name) in missingNames.Index())
        {
            var weight = BlockWeight.ObjectsOfAddedFragment(index);
            var hasNoRoom = index == MaxFragments || budget.Left(BudgetKind.Objects) < weight;
            if (hasNoRoom)
            {
                budget.ReportLeftOut(BudgetKind.Objects, $"{name} of {block.Name}");
                return;
            }

            try
            {
                var addFragment = dynamicFactory.GetValueOrDefault(name) ?? FindScript(block, name)
                    ?? throw new ArgumentException($"Dynamic component [{name}] does not exist.");
                var added = addFragment(block);
                budget.Reserve(added, BudgetKind.Objects, weight);
            }
            catch (Exception error)
            {
                logger.LogError(error, $"{error.Message} ({GetPath(block)})");
            }
        }
    }

    /// <summary>
    /// Finds the script with this name. Built-in fragments come first, otherwise a script called "move" would replace the level's movers.
    /// </summary>
    private static Func<SceneObject, Component>? FindScript(SceneObject block, string name) =>
        block.GetComponent<BlockContext>()?.ResourceManager?.ScriptProvider.Find(name) is { Name: { } script }
            ? Scripting.ScriptGraphFragment.FromGraph(script)
            : null;

    /// <summary>Lets all fragments of a block load their values. If one fails, this is logged and the others still load theirs.</summary>
    private static void LoadAttributes(SceneObject block, Dictionary<string, string> attributes, ILogger logger)
    {
        var context = block.GetComponent<BlockContext>();
        var resources = context?.ResourceManager;
        var decoded = new HashSet<string>();
        foreach (var fragment in block.GetComponents<IBlockFragment>())
        {
            try
            {
                fragment.Setup(resources?.MaterialProvider, resources?.ScriptProvider, context?.BlockGuidManager, logger);
                decoded.UnionWith(fragment.Load(attributes));
            }
            catch (Exception error)
            {
                logger.LogError(error, $"Unable to load attributes on component [{GetPath(block)}/{fragment.Name}]");
            }
        }

        foreach (var component in block.GetComponents<IBlockLoaded>())
        {
            try
            {
                component.OnLoaded();
            }
            catch (Exception error)
            {
                logger.LogError(error, $"Unable to load attributes on component [{GetPath(block)}/{component.GetType().Name}]");
            }
        }

        // Values for attributes that a group no longer offers aren't reported: they are kept, since the group may offer them again.
        var unknown = string.Join(", ", attributes.Keys.Where(key => !decoded.Contains(key) && !ConnectorFragment.IsOwnKey(key)));
        if (unknown != "" && block.GetComponent<MissingTemplate>() is null)
            logger.LogError($"Following attributes were not decoded on {GetPath(block)}: {unknown}");
    }

    /// <summary>Remembers the attributes that weren't understood, so that saving the level doesn't lose them.</summary>
    private static void KeepUnknownAttributes(OrderedDictionary<SceneObject, SerializedBlock> nodes)
    {
        var serializer = new LevelSerializer();
        foreach (var (item, node) in nodes)
        {
            if (node.Attributes.Count == 0 || item.GetComponent<Block>() is not { } block) continue;
            var written = new Dictionary<string, string>();
            serializer.Save(block, written);
            item.AddComponent<KeptTexts>().Remember(node.Attributes, written);
        }
    }

    private void TryOrLog(BlockFragment fragment, Action action)
    {
        try
        {
            action();
        }
        catch (Exception error)
        {
            Logger.LogError(error, $"Unable to build component [{GetPath(fragment.SceneObject)}/{fragment.Name}]");
        }
    }

    /// <summary>Leaves out templates in subfolders, since they are parts of other templates.</summary>
    private static Dictionary<string, Prefab> FindPrefabs() => TemplateRegistry.In("Static").Concat(TemplateRegistry.In("Entities"))
        .Select(path => new Prefab(path)).Where(template => !template.Id.Contains('/')).ToDictionary(template => template.Id);
}
