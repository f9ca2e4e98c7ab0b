namespace Rollendra.Game.Scripting;

/// <summary>A main run socket in a node's header. The left one links to the previous node, and the right one to the next.</summary>
public sealed class TriggerSocketUi : Socket;
