global using Rollendra.Game.Core;

// The base library has a Range of its own; game code means the pair of limits.
global using Range = Rollendra.Game.Core.Range;
