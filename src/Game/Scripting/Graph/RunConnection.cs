namespace Rollendra.Game.Scripting;

/// <summary>A link from a run socket to the first node of a branch, such as the body of a loop.</summary>
public sealed record RunConnection(Node OtherNode, NodeField Field);
