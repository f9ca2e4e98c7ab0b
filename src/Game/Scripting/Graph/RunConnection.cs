namespace Rollendra.Game.Scripting;

/// <summary>A link that starts a side path: it leads from a run socket to the path's first node.</summary>
public sealed record RunConnection(Node OtherNode, NodeField Field);
