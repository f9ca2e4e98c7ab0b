global using Rollendra.Game.Core;

// The base library has a Range of its own; game code means the pair of limits.
global using Range = Rollendra.Game.Core.Range;

// Outside the level objects, which turn in a Space of their own, it means the gaps of the screens.
global using Space = Rollendra.Game.Ui.Space;
