using Rollendra.Game.Blocks;

namespace Rollendra.Game.Editor;

/// <summary>The data of a card in the palette.</summary>
/// <param name="Key">The id of the card. Used to create the block or group that it represents.</param>
/// <param name="Priority">Cards with a higher priority are shown first.</param>
/// <param name="Options">The commands in the card's menu.</param>
public readonly record struct PrefabCardData(
    string Key, string Name, bool Hidden, bool Favorite, string Category, bool Writable, int Priority, BlockSourceType BlockSource,
    bool CustomResource, List<(string Text, Action Action)> Options);
