using Rollendra.Engine.Editing;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Editor;

// What the editing commands make and destroy. Each keeps the section's GUID map true.
public sealed partial class PrefabProvider
{
    public SceneObject CreateContainer() => Duplicate(new TreeNode<SerializedBlock>(new SerializedBlock { Name = "Container" }));

    /// <summary>Builds a tree with new GUIDs. References within it stay within the copy; those to other blocks lead there still.</summary>
    public SceneObject Duplicate(TreeNode<SerializedBlock> node)
    {
        var guids = new BlockGuidManager { Outer = GuidManager };
        var copy = Build(node, guids);
        foreach (var item in guids.GameObjects) Adopt(item);
        RegisterObjectInEditor(copy);
        return copy;
    }

    /// <summary>
    /// Turns a placed group into a container with its parts. The objects stay the same, and so does all that refers to them or was set on
    /// this one group. One that could not be built stays as it is.
    /// </summary>
    public SceneObject UnpackComposite(Block block)
    {
        var container = block.SceneObject;
        if (block is not { Group: true, ID: { } id } || container.Transform.ChildCount == 0) return container;

        container.Name = id;
        block.ID = null;
        block.Group = false;
        foreach (var own in container.GetComponents<Component>())
            if (own is ConnectorFragment or CompositeRenderFragment or OverlayPoint) EngineObject.DestroyNow(own);

        var contexts = container.GetComponentsInChildren<BlockContext>(includeInactive: true).Skip(1).ToList();
        var inner = contexts.FirstOrDefault()?.BlockGuidManager;
        foreach (var context in contexts.FindAll(context => context.BlockGuidManager == inner))
        {
            context.ResourceManager = ResourceManager;
            Adopt(context.SceneObject, inner!.GetGuid(context.SceneObject));
        }

        RegisterObjectInEditor(container);
        return container;
    }

    /// <summary>Stores an object as a definition of the level: a group if it has blocks below it. Its own place is left out.</summary>
    public BlockGroup CreateBlock(SceneObject obj, string name)
    {
        var tree = Serializer.Serialize(obj, ignoreRoot: false) ?? throw new ArgumentException($"[{obj.Name}] is switched off.");
        RemoveFragment(tree.Item, "transform_");
        return BlockProvider.CreateBlock(name, tree);
    }

    /// <summary>Makes what takes an object's place when that has become a definition.</summary>
    public SceneObject CreateReplacement(SceneObject obj, BlockGroup definition)
    {
        if (!definition.IsGroup || !Block.IsContainer(obj)) return CreatePrefabFromId(definition.Id, placeholder: false).SceneObject;

        // A group stores nothing of its root, so what moved or turned the container goes on with the placed group.
        var placed = Serializer.CreateBlock(obj.Transform);
        RemoveFragment(placed, "expose_");
        placed.Name = definition.Name;
        placed.ID = definition.Id;
        placed.Group = true;
        return Duplicate(new TreeNode<SerializedBlock>(placed));
    }

    public void DestroyPrefab(SceneObject go)
    {
        GuidManager.Remove(go);
        EngineObject.DestroyNow(go);
    }

    private static void RemoveFragment(SerializedBlock block, string prefix)
    {
        foreach (var key in block.Attributes.Keys.Where(key => key.StartsWith(prefix, StringComparison.OrdinalIgnoreCase)).ToList())
            block.Attributes.Remove(key);
    }
}
