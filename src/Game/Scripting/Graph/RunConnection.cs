namespace Rollendra.Game.Scripting;

/// <summary>A link from a run socket of the node that holds it to the first node of a side path.</summary>
public sealed record RunConnection(Node OtherNode, NodeField Field);
