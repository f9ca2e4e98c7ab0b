global using Rollendra.Game.Core;

// The base library also has a Range. In game code the name means our own pair of limits.
global using Range = Rollendra.Game.Core.Range;

// Level objects have another Space: whether they rotate about the world's axes or their own. Elsewhere it means gaps on screens.
global using Space = Rollendra.Game.Ui.Space;
