using Rollendra.Game.Blocks;
using Rollendra.Game.Data;

namespace Rollendra.Game.Editor;

// What the palette offers.
public sealed partial class PrefabProvider
{
    /// <summary>Without the level itself and the second names of shared blocks.</summary>
    public IEnumerable<string> AllPrefabIds => BlockProvider.Ids.Where(id => !id.StartsWith('_') && id != LevelBlockSource.RootId);

    public IEnumerable<PrefabCardData> AvailablePrefabCards =>
        AllPrefabIds.Where(CanUseId).Select(id => CreatePrefabCardData(Definition(id)));

    public bool CanUseId(string id) =>
        BlockProvider.Get(id) is { } definition && (definition.IsGroup ? !cyclicDependency.Contains(definition.Id) : !id.StartsWith('_'));

    public PrefabCardData CreatePrefabCardData(BlockGroup def)
    {
        var settings = Context.Settings.BuilderSettings;
        var id = def.Id;
        var hidden = settings.Hidden.GetValueOrDefault(id, def.IsHidden);
        var favorite = settings.Favorite.GetValueOrDefault(id, def.IsFavorite);
        var editable = def is { Writable: true, IsGroup: true };
        var local = editable && def.BlockSourceType == BlockSourceType.Level;
        (bool Offered, string Text, Action Action)[] options =
        [
            (true, favorite ? "Unfavorite" : "Favorite", () => Mark(settings.Favorite, id, !favorite)),
            (true, hidden ? "Unhide" : "Hide", () => Mark(settings.Hidden, id, !hidden)),
            (editable, "Edit", () => BuilderManager.Instance.SaveAndLoadSection(id)),
            (local, "Create Global Block", () => BlockProvider.CreateBlockLevelToGlobal(id)),
            (local && !def.IsCustomResource, "Create Custom Resource", () => BlockProvider.CreateCustomResource(id)),
            (editable && !local, "Copy Global block to this Level", () => BlockProvider.TransferBlockGlobalToLevel(id)),
            (def.Writable, "Delete", () => DeleteQuestion.Ask(def, () => BlockProvider.Remove(id))),
        ];
        return new PrefabCardData(
            id, def.Name ?? id, hidden, favorite, string.IsNullOrEmpty(def.Category) ? "Other" : def.Category, def.Writable, def.Priority,
            def.BlockSourceType, def.IsCustomResource,
            [.. options.Where(option => option.Offered).Select(option => (option.Text, option.Action))]);
    }

    /// <summary>For when the blocks look different although their definitions are the same.</summary>
    public void RefreshCards() => OnPrefabsChanged?.Invoke();

    private void Mark(Dictionary<string, bool> marks, string id, bool marked)
    {
        marks[id] = marked;
        Context.Instance.SettingsDataManager.Save();
        OnPrefabsChanged?.Invoke();
    }
}
