namespace Rollendra.Game.Blocks;

/// <summary>An attribute that a group offers.</summary>
/// <param name="Id">The id of its binding.</param>
/// <param name="Transform">The text form that the inner attributes have.</param>
/// <param name="Inner">The attributes of single blocks that it stands for, also of blocks inside inner groups.</param>
public sealed record ExposedAttribute(string Id, IBlockAttribute Attribute, ITransformAttribute Transform, IBlockAttribute[] Inner);
