namespace Rollendra.Game.Scripting;

/// <summary>The output socket of a constant. It's beside the control for the value, and has no label.</summary>
public sealed class PropertySocketUi : Socket;
