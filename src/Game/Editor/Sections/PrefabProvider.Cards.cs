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

    /// <summary>Whether the open section may hold the block of this card. A group can't contain itself.</summary>
    public bool CanUseId(string id)
    {
        var definition = BlockProvider.Get(id);
        if (definition is null) return false;

        var isSecondId = !definition.IsGroup && id.StartsWith('_');
        if (isSecondId) return false;

        var wouldContainItself = FindGroupPlacedBy(definition) is { } group && cyclicDependency.Contains(group.Id);
        return !wouldContainItself;
    }

    /// <summary>The group that a card places, or null. Even the card of a single block may place a group, with values of its own.</summary>
    private BlockGroup? FindGroupPlacedBy(BlockGroup card)
    {
        if (card.IsGroup) return card;
        return card.Block?.Item is { Group: true, ID: { } id } ? BlockProvider.GetGroup(id) : null;
    }

    /// <summary>Finds out what the card of a definition shows, and which entries its menu has.</summary>
    public PrefabCardData CreatePrefabCardData(BlockGroup def)
    {
        var settings = Context.Settings.BuilderSettings;
        var id = def.Id;
        var cardId = BlockProvider.CardIdOf(def);
        var settingsKey = SettingsKeyOf(def);
        var hidden = settings.Hidden.GetValueOrDefault(settingsKey, def.IsHidden);
        var favorite = settings.Favorite.GetValueOrDefault(settingsKey, def.IsFavorite);
        var editable = def is { Writable: true, IsGroup: true };
        var local = editable && def.BlockSourceType == BlockSourceType.Level;
        (bool Offered, string Text, Action Action)[] options =
        [
            (true, favorite ? "Unfavorite" : "Favorite", () => SetFlag(settings.Favorite, settingsKey, !favorite)),
            (true, hidden ? "Unhide" : "Hide", () => SetFlag(settings.Hidden, settingsKey, !hidden)),
            (editable, "Edit", () => BuilderManager.Instance.SaveAndLoadSection(id)),
            (local, CreateGlobal, () => ShareWithAllLevels(def)),
            (local && !def.IsCustomResource, "Create Custom Resource", () => BlockProvider.CreateCustomResource(id)),
            (editable && !local, "Copy Global block to this Level", () => BlockProvider.TransferBlockGlobalToLevel(id)),
            (def.Writable, "Delete", () => DeleteQuestion.Ask(def, () => BlockProvider.Remove(cardId))),
        ];
        var offeredOptions = options.Where(option => option.Offered).Select(option => (option.Text, option.Action)).ToList();
        var category = string.IsNullOrEmpty(def.Category) ? "Other" : def.Category;
        return new PrefabCardData(
            cardId, def.Name ?? id, hidden, favorite, category, def.Writable,
            def.Priority, def.BlockSourceType, def.IsCustomResource, offeredOptions);
    }

    /// <summary>Call it when blocks look different although their definitions haven't changed.</summary>
    public void RefreshCards() => OnPrefabsChanged?.Invoke();

    /// <summary>Makes the group available to all levels. Asks first if it uses something that only this level has.</summary>
    private void ShareWithAllLevels(BlockGroup group)
    {
        var sample = CreatePrefabFromId(BlockProvider.CardIdOf(group), placeholder: true).SceneObject;
        var levelResources = BroughtResources.UsedBy(sample, ResourceManager);
        EngineObject.DestroyNow(sample);
        if (levelResources.Count == 0) BlockProvider.CreateBlockLevelToGlobal(group.Id);
        else AskToShare(group, levelResources).Forget();
    }

    private async Task AskToShare(BlockGroup group, List<string> levelResources)
    {
        var isAgreed = await DialogUiManager.Instance.WarningYesNoCancelAsync(
            $"The group uses things that only this level has: {string.Join(", ", levelResources)}. They will be missing in other levels. "
            + "\"Create Custom Resource\" in the menu of its card gives the group its own copies. Share it as it is?");
        if (isAgreed is true) Toasts.LogError(CreateGlobal, () => BlockProvider.CreateBlockLevelToGlobal(group.Id));
    }

    /// <summary>Shows a new card even if an earlier card of the same name was hidden.</summary>
    private void ShowCard(BlockGroup created)
    {
        var hidden = Context.Settings.BuilderSettings.Hidden;
        if (hidden.GetValueOrDefault(SettingsKeyOf(created))) SetFlag(hidden, SettingsKeyOf(created), value: false);
    }

    /// <summary>The name of a card in the settings. Unlike some ids, it stays the same after a restart.</summary>
    private string SettingsKeyOf(BlockGroup def) => def switch
    {
        { IsGroup: true } or { BlockSourceType: BlockSourceType.BuildIn } => BlockProvider.CardIdOf(def),
        { BlockSourceType: BlockSourceType.Level } => def.RelativePath!,
        _ => def.Id[..^BaseBlockProvider.SuffixLength],
    };

    private void SetFlag(Dictionary<string, bool> flags, string settingsKey, bool value)
    {
        flags[settingsKey] = value;
        Context.Instance.SettingsDataManager.Save();
        OnPrefabsChanged?.Invoke();
    }
}
