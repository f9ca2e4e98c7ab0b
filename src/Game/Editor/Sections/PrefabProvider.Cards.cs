using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;

namespace Rollendra.Game.Editor;

// What the palette offers.
public sealed partial class PrefabProvider
{
    private const string CreateGlobal = "Create Global Block";

    /// <summary>Without the level itself, and without the second ids of global blocks, which begin with "_".</summary>
    public IEnumerable<string> AllPrefabIds => BlockProvider.Ids.Where(id => !id.StartsWith('_') && id != LevelBlockSource.RootId);

    public IEnumerable<PrefabCardData> AvailablePrefabCards =>
        AllPrefabIds.Where(CanUseId).Select(id => CreatePrefabCardData(Definition(id)));

    public bool CanUseId(string id) =>
        BlockProvider.Get(id) is { } definition && (definition.IsGroup || !id.StartsWith('_'))
        && !(GroupOn(definition) is { } group && cyclicDependency.Contains(group.Id));

    /// <summary>The group that a card places, or null. Even the card of a single block may place a group, with values of its own.</summary>
    private BlockGroup? GroupOn(BlockGroup card) =>
        card.IsGroup ? card : card.Block?.Item is { Group: true, ID: { } id } ? BlockProvider.GetGroup(id) : null;

    public PrefabCardData CreatePrefabCardData(BlockGroup def)
    {
        var settings = Context.Settings.BuilderSettings;
        var id = def.Id;
        var cardId = BlockProvider.CardIdOf(def);
        var mark = MarkOf(def);
        var hidden = settings.Hidden.GetValueOrDefault(mark, def.IsHidden);
        var favorite = settings.Favorite.GetValueOrDefault(mark, def.IsFavorite);
        var editable = def is { Writable: true, IsGroup: true };
        var local = editable && def.BlockSourceType == BlockSourceType.Level;
        (bool Offered, string Text, Action Action)[] options =
        [
            (true, favorite ? "Unfavorite" : "Favorite", () => Mark(settings.Favorite, mark, !favorite)),
            (true, hidden ? "Unhide" : "Hide", () => Mark(settings.Hidden, mark, !hidden)),
            (editable, "Edit", () => BuilderManager.Instance.SaveAndLoadSection(id)),
            (local, CreateGlobal, () => Share(def)),
            (local && !def.IsCustomResource, "Create Custom Resource", () => BlockProvider.CreateCustomResource(id)),
            (editable && !local, "Copy Global block to this Level", () => BlockProvider.TransferBlockGlobalToLevel(id)),
            (def.Writable, "Delete", () => DeleteQuestion.Ask(def, () => BlockProvider.Remove(cardId))),
        ];
        return new PrefabCardData(
            cardId, def.Name ?? id, hidden, favorite, string.IsNullOrEmpty(def.Category) ? "Other" : def.Category, def.Writable,
            def.Priority, def.BlockSourceType, def.IsCustomResource,
            [.. options.Where(option => option.Offered).Select(option => (option.Text, option.Action))]);
    }

    /// <summary>Call it when blocks look different although their definitions haven't changed.</summary>
    public void RefreshCards() => OnPrefabsChanged?.Invoke();

    private void Share(BlockGroup group)
    {
        var sample = CreatePrefabFromId(BlockProvider.CardIdOf(group), placeholder: true).SceneObject;
        var left = BroughtResources.UsedBy(sample, ResourceManager);
        EngineObject.DestroyNow(sample);
        if (left.Count == 0) BlockProvider.CreateBlockLevelToGlobal(group.Id);
        else AskToShare(group, left).Forget();
    }

    private async Task AskToShare(BlockGroup group, List<string> left)
    {
        var isAgreed = await DialogUiManager.Instance.WarningYesNoCancelAsync(
            $"The group uses things that only this level has: {string.Join(", ", left)}. They will be missing in other levels. "
            + "\"Create Custom Resource\" in the menu of its card gives the group its own copies. Share it as it is?");
        if (isAgreed is true) Toasts.LogError(CreateGlobal, () => BlockProvider.CreateBlockLevelToGlobal(group.Id));
    }

    /// <summary>Shows a new card even if an earlier card of the same name was hidden.</summary>
    private void ShowCard(BlockGroup created)
    {
        var hidden = Context.Settings.BuilderSettings.Hidden;
        if (hidden.GetValueOrDefault(MarkOf(created))) Mark(hidden, MarkOf(created), marked: false);
    }

    /// <summary>The name of a card in the settings. Unlike some ids, it stays the same after a restart.</summary>
    private string MarkOf(BlockGroup def) => def switch
    {
        { IsGroup: true } or { BlockSourceType: BlockSourceType.BuildIn } => BlockProvider.CardIdOf(def),
        { BlockSourceType: BlockSourceType.Level } => def.RelativePath!,
        _ => def.Id[..^BaseBlockProvider.SuffixLength],
    };

    private void Mark(Dictionary<string, bool> marks, string mark, bool marked)
    {
        marks[mark] = marked;
        Context.Instance.SettingsDataManager.Save();
        OnPrefabsChanged?.Invoke();
    }
}
