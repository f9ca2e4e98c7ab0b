namespace Rollendra.Game.Scripting;

/// <summary>One of the two sockets beside a node's header, through which its path comes and goes.</summary>
public sealed class TriggerSocketUi : Socket;
