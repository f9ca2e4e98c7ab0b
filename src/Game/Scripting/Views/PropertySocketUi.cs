namespace Rollendra.Game.Scripting;

/// <summary>The one socket of a constant, which has no row of its own.</summary>
public sealed class PropertySocketUi : Socket;
