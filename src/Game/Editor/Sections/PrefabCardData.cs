using Rollendra.Game.Blocks;

namespace Rollendra.Game.Editor;

/// <summary>What a card of the palette shows and offers.</summary>
/// <param name="Key">The card's id. A click on the card builds the block with this id.</param>
/// <param name="Priority">Higher ones come first.</param>
/// <param name="Options">The entries of the card's menu.</param>
public readonly record struct PrefabCardData(
    string Key, string Name, bool Hidden, bool Favorite, string Category, bool Writable, int Priority, BlockSourceType BlockSource,
    bool CustomResource, List<(string Text, Action Action)> Options);
