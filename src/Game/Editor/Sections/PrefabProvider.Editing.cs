using Rollendra.Engine.Editing;
using Rollendra.Game.Blocks;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Editor;

// Creates, replaces and deletes blocks, and keeps the section's GUID map up to date.
public sealed partial class PrefabProvider
{
    public SceneObject CreateContainer() => Duplicate(new TreeNode<SerializedBlock>(new SerializedBlock { Name = "Container" }));

    /// <summary>
    /// Creates blocks from a serialized tree and gives them new GUIDs. References between them lead to the new blocks. References to other
    /// blocks stay the same.
    /// </summary>
    public SceneObject Duplicate(TreeNode<SerializedBlock> node)
    {
        var guids = new BlockGuidManager { Outer = GuidManager };
        var copy = Build(node, guids);
        MoveToSectionGuids(guids.GameObjects, guids, keepsGuid: static _ => false);
        RegisterObjectInEditor(copy);
        return copy;
    }

    /// <summary>Turns a placed group into a container. Keeps its blocks and their attribute values, and references to them.</summary>
    public SceneObject UnpackComposite(Block block)
    {
        var container = block.SceneObject;
        if (block is not { Group: true, ID: not null }) return container;

        // The first context belongs to the placed group itself, the others to the blocks inside. If there are none, the group couldn't be
        // built, and isn't changed.
        var innerContexts = container.GetComponentsInChildren<BlockContext>(includeInactive: true).Skip(1).ToList();
        var groupGuids = innerContexts.FirstOrDefault()?.BlockGuidManager;
        if (groupGuids is null) return container;

        // Leave out the blocks of inner groups, which have GUID maps of their own. Inner groups aren't unpacked.
        var parts = innerContexts.FindAll(context => context.BlockGuidManager == groupGuids).ConvertAll(context => context.SceneObject);
        UseSectionResources(parts, container);
        DiscardOverriddenValues(container, parts);

        // Turn the placed group into a container, by removing everything that only groups have.
        block.ID = null;
        block.Group = false;
        foreach (var component in container.GetComponents<Component>())
            if (component is ConnectorFragment or CompositeRenderFragment or OverlayPoint) EngineObject.DestroyNow(component);

        // If a material was missing, the group showed another one instead. The blocks keep that.
        foreach (var part in parts) part.GetComponent<RendererBase>()?.KeepFallbackMaterials();
        MovePartsToSectionGuids(parts, groupGuids, container);
        RegisterObjectInEditor(container);
        return container;
    }

    /// <summary>
    /// Blocks keep stored values that they couldn't load (see <see cref="KeptTexts"/>). Discards those of attributes for which the placed
    /// group has values of its own.
    /// </summary>
    private static void DiscardOverriddenValues(SceneObject group, List<SceneObject> parts)
    {
        if (group.GetComponent<ConnectorFragment>()?.Target is { } expose)
            foreach (var part in parts) part.GetComponent<KeptTexts>()?.Forget(key => expose.Exposes(part, key));
        group.GetComponent<KeptTexts>()?.Forget(ConnectorFragment.IsOwnKey);
    }

    /// <summary>Adds a block or container to the palette of the level or, if a global group is open, to that of all levels.</summary>
    public BlockGroup CreateBlock(SceneObject obj, string name)
    {
        var tree = new GroupConverter(obj, GuidManager).SerializeContent(Serializer);
        if (tree is null) throw new ArgumentException($"[{obj.Name}] is switched off.");

        var created = BlockProvider.CreateBlock(name, tree, section);
        ShowCard(created);
        return created;
    }

    /// <summary>Replaces a container by an instance of the group that was created from it. Redirects references to that instance.</summary>
    public SceneObject ReplaceByGroup(SceneObject container, BlockGroup definition)
    {
        var converter = new GroupConverter(container, GuidManager);
        var placedData = converter.TurnIntoPlacedGroup(Serializer.CreateBlock(container.Transform), definition);
        var placed = Duplicate(new TreeNode<SerializedBlock>(placedData));
        placed.Transform.SetParent(container.Transform.Parent, keepWorld: false);
        placed.Transform.SiblingIndex = container.Transform.SiblingIndex;
        converter.ConnectExposedReferences(placed);

        // Redirect references to the container. Their serialized form contains its GUID: serialize them, give the GUID to the instance, and
        // load them again.
        var references = BlockReference.Among(GuidManager.GameObjects)
            .Where(reference => reference.Target == container && !converter.Lost.Contains(reference))
            .Select(reference => (reference.Fragment, reference.Attribute, Text: reference.Fragment.Save(reference.Attribute))).ToList();
        var guid = GuidManager.GetGuid(container)!;
        DestroyPrefab(container);
        GuidManager.Remove(placed);
        GuidManager.SetGuid(guid, placed);
        foreach (var (fragment, attribute, text) in references)
            if (fragment.IsAlive) attribute.Value = fragment.Load(attribute, text!, attribute.Value);
        return placed;
    }

    /// <summary>Deletes a block and its children. If surrounding groups expose attributes of these blocks, they no longer do so.</summary>
    public void Delete(SceneObject block)
    {
        // Exposed attributes are bound to blocks by GUID. A binding that is left over might affect a block of an inner group that has the
        // same GUID.
        var deletedGuids = block.GetComponentsInChildren<BlockContext>(includeInactive: true)
            .Select(context => GuidManager.GetGuid(context.SceneObject)).OfType<string>().ToHashSet();
        foreach (var parent in block.Transform.GetParents())
            foreach (var expose in parent.SceneObject.GetComponents<ExposeFragment>()) expose.RemoveBindings(deletedGuids);
        DestroyPrefab(block);
        LevelModels.ReleaseUnshown();
    }

    public void DestroyPrefab(SceneObject go)
    {
        GuidManager.Remove(go);
        EngineObject.DestroyNow(go);
    }

    /// <summary>Makes new blocks use the resources of the open section. Copies materials, scripts and files that it doesn't have.</summary>
    /// <param name="root">The placed group that contains the blocks. For a single block, the block itself.</param>
    private void UseSectionResources(List<SceneObject> blocks, SceneObject root)
    {
        var oldResources = blocks[0].GetComponent<BlockContext>()!.ResourceManager;
        if (oldResources is null || oldResources == ResourceManager) return;

        var allBlocks = GuidManager.GameObjects.Where(item => item.IsAlive).Concat(blocks);

        // Surfaces look up their default material by its name (the key), so a copied material must not get such a name.
        var defaultMaterialNames = allBlocks.SelectMany(item => item.GetComponents<RendererFragment>())
            .SelectMany(fragment => fragment.Materials.Value).Select(surface => surface.Key);
        var takenNames = defaultMaterialNames.Concat(BlockProvider.MaterialNames);
        new ResourceCopier(oldResources, ResourceManager, takenNames).CopyResourcesOf(blocks, root);
    }

    /// <summary>Adds the blocks of an unpacked group to the section's GUID map. They keep their GUIDs if possible.</summary>
    private void MovePartsToSectionGuids(List<SceneObject> parts, BlockGuidManager from, SceneObject container)
    {
        var exposeFragments = container.Transform.GetParents(includeItself: true)
            .SelectMany(parent => parent.SceneObject.GetComponents<ExposeFragment>()).ToList();

        // A block has the same GUID in all instances of its group. An exposed attribute that is bound to this GUID sets all of them.
        var sharedBlocks = new List<(ExposeFragment Expose, SceneObject Block, string SharedGuid)>();
        foreach (var part in parts)
            foreach (var expose in exposeFragments)
                if (expose.SharesExposedWithOtherInstances(part)) sharedBlocks.Add((expose, part, from.GetGuid(part)!));

        // If such a block kept its GUID, the binding would only apply to this block, and no longer to those in the other instances. So give
        // it a new GUID, and add a binding for that.
        MoveToSectionGuids(parts, from, keepsGuid: part => !sharedBlocks.Exists(shared => shared.Block == part));
        foreach (var (expose, block, sharedGuid) in sharedBlocks) expose.CopyBindings(sharedGuid, GuidManager.GetGuid(block)!);
    }

    /// <summary>Moves blocks from another GUID map to the section's.</summary>
    /// <param name="keepsGuid">Returns whether a block should keep its GUID. It still gets a new one if the old one is taken.</param>
    private void MoveToSectionGuids(List<SceneObject> blocks, BlockGuidManager from, Predicate<SceneObject> keepsGuid)
    {
        var newGuids = new Dictionary<string, string>();
        foreach (var block in blocks)
        {
            var oldGuid = from.GetGuid(block)!;
            RegisterGuid(block, keepsGuid(block) ? oldGuid : null);
            newGuids[oldGuid] = GuidManager.GetGuid(block)!;
        }

        foreach (var expose in blocks.SelectMany(block => block.GetComponents<ExposeFragment>())) expose.ReplaceGuids(newGuids);
    }
}
