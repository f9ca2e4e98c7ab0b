namespace Rollendra.Game.Scripting;

/// <summary>A node's main run socket, beside its header: the left one for the incoming path, or the right one for the outgoing.</summary>
public sealed class TriggerSocketUi : Socket;
