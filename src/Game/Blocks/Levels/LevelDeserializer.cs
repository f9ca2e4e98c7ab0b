using DynamicFactory =
    Rollendra.Game.Blocks.CaseInsensitiveDictionary<System.Func<Rollendra.Engine.Scene.SceneObject, Rollendra.Engine.Scene.Component>>;

namespace Rollendra.Game.Blocks;

/// <summary>
/// Creates the blocks of a level from their stored tree. Errors in the file don't stop this: they are logged, and a placeholder replaces
/// each block that can't be created.
/// </summary>
public class LevelDeserializer(ILogger logger)
{
    /// <summary>The maximum number of fragments added to one block. Each searches all the others, which would get slow.</summary>
    private const int MaxFragments = 100;

    /// <summary>Loading stops after this many errors, since logging takes time. Allows for 12,000 blocks with one error each.</summary>
    private const int MaxErrors = 12_000;

    private const int MaxNameLength = 100;

    private static Dictionary<string, Prefab>? prefabs;

    public ILogger Logger { get; } = logger;

    private int ErrorCount => (Logger as ScopeLogger)?.Logs.Count ?? 0;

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

        var errorLimit = ErrorCount + MaxErrors;
        AddFragments(root, build.Nodes, errorLimit);
        LoadBlock(root, build.Nodes, errorLimit);
        foreach (var fragment in root.GetComponentsInChildren<BlockFragment>()) TryOrLog(fragment, fragment.OnLoaded);
        if (!removeElementFragments) KeepUnknownAttributes(build.Nodes);
        return root;
    }

    /// <summary>Adds the fragments to which the attributes belong, and then loads all fragments of the object.</summary>
    public static void LoadWithDynamic(
        SceneObject gameObject, Dictionary<string, string> attributes, DynamicFactory dynamicFactory, ILogger logger)
    {
        AddDynamicComponents(gameObject, attributes, dynamicFactory, logger);
        LoadAttributes(gameObject, attributes, logger);
    }

    /// <summary>Everything that authors can add to a block: the dynamic fragments, and each script by its name.</summary>
    public static DynamicFactory DynamicComponents(ScriptProvider scriptProvider)
    {
        var all = new DynamicFactory();
        foreach (var (name, add) in BlockFragment.DynamicComopnents) all[name] = add;
        foreach (var name in scriptProvider.Scripts.Keys) all[name] = Scripting.ScriptGraphFragment.FromGraph(name);
        return all;
    }

    /// <summary>Returns the names from the object upwards, without the root. Long names are cut, since many errors may be logged.</summary>
    public static string GetPath(SceneObject gameObject)
    {
        var names = gameObject.Transform.GetParents(includeItself: true).Select(parent => parent.Name.Truncate(MaxNameLength)).ToList();
        var isRoot = names.Count == 1;
        return string.Join('/', isRoot ? names : names.SkipLast(1));
    }

    /// <summary>
    /// Adds the fragments that each block needs for its stored attributes. Done for the whole tree before any value is loaded, since a
    /// block may refer to a sensor or mover of a later one.
    /// </summary>
    private void AddFragments(SceneObject item, OrderedDictionary<SceneObject, SerializedBlock> nodes, int errorLimit)
    {
        ThrowIfErrorsExceed(errorLimit);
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
        for (var i = 0; i < item.Transform.ChildCount; i++) AddFragments(item.Transform.GetChild(i).SceneObject, nodes, errorLimit);
    }

    /// <summary>
    /// Loads the attributes of a block and of all blocks below it. Children come first, so that the blocks inside a group are complete
    /// before the group sets their exposed attributes.
    /// </summary>
    private void LoadBlock(SceneObject item, OrderedDictionary<SceneObject, SerializedBlock> nodes, int errorLimit)
    {
        ThrowIfErrorsExceed(errorLimit);
        for (var i = 0; i < item.Transform.ChildCount; i++) LoadBlock(item.Transform.GetChild(i).SceneObject, nodes, errorLimit);
        if (!nodes.TryGetValue(item, out var node) || item.GetComponent<Block>() is null) return;

        // The connector loads the values that this placed group has for its exposed attributes.
        if (node.Group && ExposeFragment.Of(item) is { } expose) item.AddComponent<ConnectorFragment>().Target = expose;
        LoadAttributes(item, node.Attributes, Logger);
    }

    private void ThrowIfErrorsExceed(int errorLimit)
    {
        if (ErrorCount > errorLimit) throw new InvalidDataException($"The level has more than {MaxErrors} faults.");
    }

    /// <summary>Adds the fragments that the stored attributes belong to and that the block doesn't have yet.</summary>
    private static void AddDynamicComponents(
        SceneObject block, Dictionary<string, string> attributes, DynamicFactory dynamicFactory, ILogger logger)
    {
        if (attributes.Count == 0 || block.GetComponent<MissingTemplate>() is not null) return;

        // Keys have the form "fragment_index_attribute". The index tells fragments of the same name apart.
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
                // Built-in fragments take precedence. Otherwise, a script called "move" would replace the level's movers.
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

    /// <summary>Returns a function that adds the script with this name to a block; null if there is no such script.</summary>
    private static Func<SceneObject, Component>? FindScript(SceneObject block, string name) =>
        block.GetComponent<BlockContext>()?.ResourceManager?.ScriptProvider.Find(name) is { Name: { } script }
            ? Scripting.ScriptGraphFragment.FromGraph(script)
            : null;

    /// <summary>Loads the attributes of all fragments of a block. Errors are logged, and the other fragments are still loaded.</summary>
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

        // The "connector_" keys hold a placed group's values for its exposed attributes. If the group no longer exposes any, nothing loads
        // them. This is no error: they are kept in case it exposes the attributes again.
        var unknown = string.Join(", ", attributes.Keys.Where(key => !decoded.Contains(key) && !ConnectorFragment.IsOwnKey(key)));
        if (unknown != "" && block.GetComponent<MissingTemplate>() is null)
            logger.LogError($"Following attributes were not decoded on {GetPath(block)}: {unknown}");
    }

    /// <summary>Remembers the attributes that couldn't be loaded, so that saving the level doesn't lose them.</summary>
    private static void KeepUnknownAttributes(OrderedDictionary<SceneObject, SerializedBlock> nodes)
    {
        var serializer = new LevelSerializer();
        foreach (var (item, node) in nodes)
        {
            if (node.Attributes.Count == 0 || item.GetComponent<Block>() is not { } block) continue;
            // Whatever the block can't write now would be lost when the level is saved.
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

    /// <summary>Finds all templates. Those in subfolders are left out, since they are parts of other templates.</summary>
    private static Dictionary<string, Prefab> FindPrefabs() => TemplateRegistry.In("Static").Concat(TemplateRegistry.In("Entities"))
        .Select(path => new Prefab(path)).Where(template => !template.Id.Contains('/')).ToDictionary(template => template.Id);
}
