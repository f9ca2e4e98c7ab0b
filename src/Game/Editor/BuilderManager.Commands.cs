using Rollendra.Game.Blocks;
using Rollendra.Game.Dialogs;

namespace Rollendra.Game.Editor;

// Commands that add, delete and replace blocks.
public sealed partial class BuilderManager
{
    /// <summary>Maximum number of lost connections that the confirmation dialog lists. There may be hundreds.</summary>
    private const int MaxListedConnections = 12;

    /// <summary>The selected block; null if nothing or something else is selected, such as a point of a curve.</summary>
    private SceneObject? SelectedBlock => SelectedPrefab.Value is { } item && IsBlock(item) ? item : null;

    /// <summary>Inserts a new object into the selected container, or next to any other selected block. Then selects it.</summary>
    /// <param name="duplicate">If set, the object becomes a sibling of the selected block in any case, and gets its transform.</param>
    public void PlaceGameObject(SceneObject obj, bool duplicate)
    {
        // A point of a curve can be selected too. Use the block that the curve belongs to.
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

        NotifyAndSelect(obj);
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

        // Deleting a container may remove the whole level, and undo doesn't restore blocks.
        if (Block.IsContainer(block) && block.Transform.ChildCount > 0) backup.BackUpNow();
        SelectedPrefab.Value = null;
        PrefabProvider.Delete(block);
        NotifyHierarchyChanged();
    }

    /// <summary>Turns a placed group into a container with the group's blocks.</summary>
    public void DeconstructSection(Block section) => NotifyAndSelect(PrefabProvider.UnpackComposite(section));

    /// <summary>Adds the selected block to the palette. A container with blocks is turned into a group, which is then opened.</summary>
    public void CreateBlock()
    {
        if (SelectedBlock is not { Active: true } source) return;

        var lostReferences = Block.IsContainer(source) ? new GroupConverter(source, PrefabProvider.GuidManager).Lost : [];
        if (lostReferences.Count > 0) ConfirmLostConnections(source, lostReferences).Forget();
        else AddToPalette(source);
    }

    /// <summary>Lists the connections that the new group would lose. Creates the group only if the user confirms.</summary>
    private async Task ConfirmLostConnections(SceneObject source, List<BlockReference> lostReferences)
    {
        var connections = lostReferences.Select(reference => reference.ToString()).Distinct().ToList();
        var listed = string.Join('\n', connections.Take(MaxListedConnections));
        if (connections.Count > MaxListedConnections) listed += $"\nand {connections.Count - MaxListedConnections} more";

        // Shows the usual dialog for confirming a deletion. It deletes nothing itself.
        var isConfirmed = await DialogUiManager.Instance.Delete(
            "Cut connections", $"The group can't keep what connects it with other blocks:\n{listed}");
        if (isConfirmed && source.IsAlive) AddToPalette(source);
    }

    /// <summary>Creates a palette entry. If the source contains blocks, replaces it by an instance of the new group.</summary>
    private void AddToPalette(SceneObject source)
    {
        BlockGroup entry = null!;
        var isCreated = TrySave(() => entry = PrefabProvider.CreateBlock(source, source.Name.Trim()));
        if (!isCreated) return;

        if (entry.IsGroup)
        {
            NotifyAndSelect(PrefabProvider.ReplaceByGroup(source, entry));
            SaveAndLoadSection(entry.Id);
        }
        else
        {
            // Keep a single block in place: an instance of the new entry would be identical, and other blocks may refer to this one.
            source.Name = entry.Name!;
            NotifyAndSelect(source);
        }
    }

    private void NotifyAndSelect(SceneObject placed)
    {
        placed.GetComponent<TransformFragment>()?.NotifyResized();
        NotifyHierarchyChanged();
        SelectedPrefab.Value = placed;
    }
}
