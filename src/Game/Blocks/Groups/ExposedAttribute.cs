namespace Rollendra.Game.Blocks;

/// <summary>An attribute that a group offers.</summary>
/// <param name="Id">The id of its binding.</param>
/// <param name="Transform">The text form that the inner attribute has.</param>
public sealed record ExposedAttribute(string Id, IBlockAttribute Attribute, ITransformAttribute Transform);
