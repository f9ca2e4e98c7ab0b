using Rollendra.Game.Blocks;
using Rollendra.Game.Dialogs;

namespace Rollendra.Game.Editor;

// The commands that change the tree of blocks.
public sealed partial class BuilderManager
{
    /// <summary>How many lost connections are named when the author is asked whether to cut them. There may be hundreds.</summary>
    private const int MaxNamedConnections = 12;

    /// <summary>The selected block; null if nothing or something else is selected, such as a point of a curve.</summary>
    private SceneObject? SelectedBlock => SelectedPrefab.Value is { } item && IsBlock(item) ? item : null;

    /// <summary>Puts a new object beside the selected block or into the selected container, and selects it.</summary>
    /// <param name="duplicate">Puts it beside a selected container too, with the position, rotation and scale of the selection.</param>
    public void PlaceGameObject(SceneObject obj, bool duplicate)
    {
        // If a point of a curve is selected, the block that has the curve counts as selected.
        var block = SelectedPrefab.Value?.Transform.GetParents(includeItself: true).FirstOrDefault(parent => IsBlock(parent.SceneObject));
        if (block is null)
        {
            obj.Transform.SetParent(Transform, keepWorld: false);
        }
        else if (!duplicate && Block.IsContainer(block.SceneObject))
        {
            obj.Transform.SetParent(block, keepWorld: false);
        }
        else
        {
            obj.Transform.SetParent(block.Parent, keepWorld: false);
            if (duplicate) obj.Transform.CopyLocalFrom(block);
            else obj.Transform.LocalPosition = block.LocalPosition;
        }

        AnnounceAndSelect(obj);
    }

    public void CreateContainer()
    {
        if (IsLoaded) PlaceGameObject(PrefabProvider.CreateContainer(), duplicate: false);
    }

    public void DuplicatePrefab()
    {
        if (SelectedBlock is { } block && Seriliazer.Serialize(block, ignoreRoot: false) is { } tree)
            PlaceGameObject(PrefabProvider.Duplicate(tree), duplicate: true);
    }

    /// <summary>Deletes the selected block, or something else that is selected, such as a point of a curve.</summary>
    public void DeletePrefab()
    {
        if (SelectedBlock is not { } block)
        {
            SelectedPrefab.Value?.GetComponent<GameObjectEditorHandler>()?.OnDelete?.Invoke();
            return;
        }

        // One key press may delete the whole level, and undo doesn't bring blocks back.
        if (Block.IsContainer(block) && block.Transform.ChildCount > 0) backup.BackUpNow();
        SelectedPrefab.Value = null;
        PrefabProvider.Delete(block);
        OnHierarchyGanged?.Invoke(SceneObject);
    }

    /// <summary>Turns a placed group into a container that holds the group's blocks.</summary>
    public void DeconstructSection(Block section) => AnnounceAndSelect(PrefabProvider.UnpackComposite(section));

    /// <summary>Makes a card of the selected block for the palette. A container becomes a group, which is opened at once.</summary>
    public void CreateBlock()
    {
        if (SelectedBlock is not { Active: true } source) return;

        var lostReferences = Block.IsContainer(source) ? new GroupCut(source, PrefabProvider.GuidManager).Lost : [];
        if (lostReferences.Count > 0) AskToCutConnections(source, lostReferences).Forget();
        else CreateBlock(source);
    }

    /// <summary>Names the connections that the new group would lose, and only makes the group if the author agrees.</summary>
    private async Task AskToCutConnections(SceneObject source, List<BlockReference> lostReferences)
    {
        var connections = lostReferences.Select(reference => reference.ToString()).Distinct().ToList();
        var named = string.Join('\n', connections.Take(MaxNamedConnections));
        if (connections.Count > MaxNamedConnections) named += $"\nand {connections.Count - MaxNamedConnections} more";
        var isAgreed = await DialogUiManager.Instance.Delete(
            "Cut connections", $"The group can't keep what connects it with other blocks:\n{named}");
        if (isAgreed && source.IsAlive) CreateBlock(source);
    }

    /// <summary>Makes the definition. If it is a group, a placed copy replaces the container, and the group is opened.</summary>
    private void CreateBlock(SceneObject source)
    {
        BlockGroup definition = null!;
        var isCreated = TrySave(() => definition = PrefabProvider.CreateBlock(source, source.Name.Trim()));
        if (!isCreated) return;

        if (definition.IsGroup)
        {
            AnnounceAndSelect(PrefabProvider.ReplaceByGroup(source, definition));
            SaveAndLoadSection(definition.Id);
        }
        else
        {
            // A single block isn't replaced: it's the same as what its card places, and other blocks may refer to it.
            source.Name = definition.Name!;
            AnnounceAndSelect(source);
        }
    }

    private void AnnounceAndSelect(SceneObject placed)
    {
        placed.GetComponent<TransformFragment>()?.AnnounceScale();
        OnHierarchyGanged?.Invoke(SceneObject);
        SelectedPrefab.Value = placed;
    }
}
