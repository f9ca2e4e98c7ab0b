global using Rollendra.Game.Core;

// The base library also has a Range. In game code the name means our own pair of limits.
global using Range = Rollendra.Game.Core.Range;

// Space means the gaps on screens. Only the level objects define a Space of their own, for world or local axes.
global using Space = Rollendra.Game.Ui.Space;
