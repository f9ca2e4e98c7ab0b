using Rollendra.Engine.Editing;
using Rollendra.Game.Blocks;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Editor;

// Creates and destroys blocks for the editing commands. Every method keeps the section's GUID map up to date.
public sealed partial class PrefabProvider
{
    public SceneObject CreateContainer() => Duplicate(new TreeNode<SerializedBlock>(new SerializedBlock { Name = "Container" }));

    /// <summary>Builds a tree with new GUIDs. References within it lead to the copies; those to other blocks stay as they are.</summary>
    public SceneObject Duplicate(TreeNode<SerializedBlock> node)
    {
        var guids = new BlockGuidManager { Outer = GuidManager };
        var copy = Build(node, guids);
        MoveToSectionGuids(guids.GameObjects, guids, keepsGuid: static _ => false);
        RegisterObjectInEditor(copy);
        return copy;
    }

    /// <summary>
    /// Turns a placed group into a container with the group's blocks. The objects stay the same, so references to them stay valid, and
    /// values that were set for this copy of the group are kept. A group that could not be built isn't changed.
    /// </summary>
    public SceneObject UnpackComposite(Block block)
    {
        var container = block.SceneObject;
        if (block is not { Group: true, ID: { } id }) return container;

        // The first context is that of the placed group itself.
        var innerContexts = container.GetComponentsInChildren<BlockContext>(includeInactive: true).Skip(1).ToList();
        if (innerContexts is not [{ BlockGuidManager: { } groupGuids }, ..]) return container;

        // Groups inside this one stay placed groups. Their blocks have other GUID maps, so they aren't among the parts.
        var parts = innerContexts.FindAll(context => context.BlockGuidManager == groupGuids).ConvertAll(context => context.SceneObject);
        UseSectionResources(parts, container);
        ForgetTextsOfGroup(container, parts);
        container.Name = id;
        block.ID = null;
        block.Group = false;
        foreach (var component in container.GetComponents<Component>())
            if (component is ConnectorFragment or CompositeRenderFragment or OverlayPoint) EngineObject.DestroyNow(component);

        foreach (var part in parts) part.GetComponent<RendererBase>()?.KeepSubstitutes();
        MovePartsToSectionGuids(parts, groupGuids, container);
        RegisterObjectInEditor(container);
        return container;
    }

    /// <summary>Stored texts are outdated where this copy of the group had values of its own.</summary>
    private static void ForgetTextsOfGroup(SceneObject group, List<SceneObject> parts)
    {
        if (group.GetComponent<ConnectorFragment>()?.Target is { } expose)
            foreach (var part in parts) part.GetComponent<KeptTexts>()?.Forget(key => expose.Offers(part, key));
        group.GetComponent<KeptTexts>()?.Forget(ConnectorFragment.IsOwnKey);
    }

    /// <summary>Stores an object as a new definition beside the open section's. With blocks below it, it becomes a group.</summary>
    public BlockGroup CreateBlock(SceneObject obj, string name)
    {
        var tree = new GroupCut(obj, GuidManager).SerializeContent(Serializer);
        if (tree is null) throw new ArgumentException($"[{obj.Name}] is switched off.");

        var created = BlockProvider.CreateBlock(name, tree, section);
        ShowCard(created);
        return created;
    }

    /// <summary>Replaces a container by the group that was made from it. References to the container then lead to the group.</summary>
    public SceneObject ReplaceByGroup(SceneObject container, BlockGroup definition)
    {
        var cut = new GroupCut(container, GuidManager);
        var stored = cut.TurnIntoPlacedGroup(Serializer.CreateBlock(container.Transform), definition);
        var placed = Duplicate(new TreeNode<SerializedBlock>(stored));
        placed.Transform.SetParent(container.Transform.Parent, keepWorld: false);
        placed.Transform.SiblingIndex = container.Transform.SiblingIndex;
        cut.ConnectExposedReferences(placed);

        // The text of a reference is a GUID. Loaded again after the group has got the container's GUID, it leads to the group.
        var references = BlockReference.Among(GuidManager.GameObjects)
            .Where(reference => reference.Target == container && !cut.Lost.Contains(reference))
            .Select(reference => (reference.Fragment, reference.Attribute, Text: reference.Fragment.Save(reference.Attribute))).ToList();
        var guid = GuidManager.GetGuid(container)!;
        DestroyPrefab(container);
        GuidManager.Remove(placed);
        GuidManager.SetGuid(guid, placed);
        foreach (var (fragment, attribute, text) in references)
            if (fragment.IsAlive) attribute.Value = fragment.Load(attribute, text!, attribute.Value);
        return placed;
    }

    /// <summary>
    /// Deletes a block and all blocks below it. The groups round it stop exposing the blocks' attributes, because a binding could otherwise
    /// reach a block with the same GUID in another copy of an inner group.
    /// </summary>
    public void Delete(SceneObject block)
    {
        var deletedGuids = block.GetComponentsInChildren<BlockContext>(includeInactive: true)
            .Select(context => GuidManager.GetGuid(context.SceneObject)).OfType<string>().ToHashSet();
        foreach (var above in block.Transform.GetParents())
            foreach (var expose in above.SceneObject.GetComponents<ExposeFragment>()) expose.RemoveBindings(deletedGuids);
        DestroyPrefab(block);
        LevelModels.ReleaseUnshown();
    }

    public void DestroyPrefab(SceneObject go)
    {
        GuidManager.Remove(go);
        EngineObject.DestroyNow(go);
    }

    /// <summary>Makes blocks that were built with the resources of their definition use those of the open section.</summary>
    /// <param name="root">The placed group that the blocks leave, or the one block itself.</param>
    private void UseSectionResources(List<SceneObject> blocks, SceneObject root)
    {
        var oldResources = blocks[0].GetComponent<BlockContext>()!.ResourceManager;
        if (oldResources is null || oldResources == ResourceManager) return;

        var allBlocks = GuidManager.GameObjects.Where(item => item.IsAlive).Concat(blocks);
        var templateMaterials = allBlocks.SelectMany(item => item.GetComponents<RendererFragment>())
            .SelectMany(fragment => fragment.Materials.Value).Select(surface => surface.Key);
        var takenNames = templateMaterials.Concat(BlockProvider.MaterialNames);
        new BroughtResources(oldResources, ResourceManager, takenNames).CopyResourcesOf(blocks, root);
    }

    /// <summary>
    /// The parts of an unpacked group keep their GUIDs, with one exception: if a group round them exposes one attribute for this part and
    /// the same part in other copies, this part gets a new GUID. With the old one, the attribute would no longer reach the other copies.
    /// </summary>
    private void MovePartsToSectionGuids(List<SceneObject> parts, BlockGuidManager from, SceneObject container)
    {
        var exposes = container.Transform.GetParents(includeItself: true)
            .SelectMany(above => above.SceneObject.GetComponents<ExposeFragment>()).ToList();
        var shared = new List<(ExposeFragment Expose, SceneObject Part, string OldGuid)>();
        foreach (var part in parts)
            foreach (var expose in exposes)
                if (expose.SharesOfferedWithTwins(part)) shared.Add((expose, part, from.GetGuid(part)!));

        MoveToSectionGuids(parts, from, keepsGuid: part => !shared.Exists(entry => entry.Part == part));
        foreach (var (expose, part, oldGuid) in shared) expose.BindLikeTwin(oldGuid, GuidManager.GetGuid(part)!);
    }

    /// <summary>Moves blocks from another GUID map to the section's.</summary>
    /// <param name="keepsGuid">Whether a block keeps its GUID, provided that it's free.</param>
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
