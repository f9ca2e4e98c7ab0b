using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;

namespace Rollendra.Game.Editor;

// The cards of the palette.
public sealed partial class PrefabProvider
{
    private const string CreateGlobal = "Create Global Block";

    /// <summary>The ids of all cards. Excludes the aliases of global blocks, which start with "_".</summary>
    public IEnumerable<string> AllPrefabIds => BlockProvider.Ids.Where(id => !id.StartsWith('_') && id != LevelBlockSource.RootId);

    public IEnumerable<PrefabCardData> AvailablePrefabCards =>
        AllPrefabIds.Where(CanUseId).Select(id => CreatePrefabCardData(Definition(id)));

    /// <summary>Whether a block or group can be placed in the open section. A group can't be placed inside itself.</summary>
    public bool CanUseId(string id)
    {
        var definition = BlockProvider.Get(id);
        if (definition is null) return false;

        // Levels can refer to a global block by an alias that starts with "_", but there is no card for it.
        var isAlias = !definition.IsGroup && id.StartsWith('_');
        if (isAlias) return false;

        var wouldContainItself = FindGroupPlacedBy(definition) is { } group && cyclicDependency.Contains(group.Id);
        return !wouldContainItself;
    }

    /// <summary>Returns the group that a palette entry places, or null if it places a single block.</summary>
    private BlockGroup? FindGroupPlacedBy(BlockGroup entry)
    {
        if (entry.IsGroup) return entry;

        // The entry may also be an instance of a group that was saved with its own attribute values.
        return entry.Block?.Item is { Group: true, ID: { } id } ? BlockProvider.GetGroup(id) : null;
    }

    /// <summary>Creates the data of the card for a palette entry, including the commands that are available in its menu.</summary>
    public PrefabCardData CreatePrefabCardData(BlockGroup def)
    {
        var settings = Context.Settings.BuilderSettings;
        var id = def.Id;

        // A built-in block and a group of the level can have the same id, but have different card ids. The user's choices are saved under
        // the settings key, because ids of single blocks change whenever the game is restarted.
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

    /// <summary>Call this when the blocks' thumbnails are outdated, for example after a material was changed.</summary>
    public void RefreshCards() => OnPrefabsChanged?.Invoke();

    /// <summary>Makes a group available in all levels. Asks for confirmation if it uses resources that only this level has.</summary>
    private void ShareWithAllLevels(BlockGroup group)
    {
        var sample = CreatePrefabFromId(BlockProvider.CardIdOf(group), placeholder: true).SceneObject;
        var levelResources = ResourceCopier.UsedBy(sample, ResourceManager);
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

    /// <summary>Makes a new card visible, even if the user had hidden an earlier card with the same name.</summary>
    private void ShowCard(BlockGroup created)
    {
        var hidden = Context.Settings.BuilderSettings.Hidden;
        if (hidden.GetValueOrDefault(SettingsKeyOf(created))) SetFlag(hidden, SettingsKeyOf(created), value: false);
    }

    /// <summary>Returns the key under which the settings store whether a card is hidden or a favourite.</summary>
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
