using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Blocks;

/// <summary>A material in use, and the name of the one whose place it has taken.</summary>
public sealed record MaterialMap(string Key, Material Material);
