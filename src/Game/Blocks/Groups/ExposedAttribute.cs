namespace Rollendra.Game.Blocks;

/// <summary>An attribute that a group exposes to level authors. Setting it sets one or several attributes of inner blocks.</summary>
/// <param name="Id">The id of its <see cref="AdapterBindings.CompositeBinding"/>.</param>
/// <param name="Transform">Converts the value to stored text and back.</param>
/// <param name="Inner">The block attributes that it sets, including those of blocks in nested groups.</param>
public sealed record ExposedAttribute(string Id, IBlockAttribute Attribute, ITransformAttribute Transform, IBlockAttribute[] Inner)
{
    /// <summary>Whether the value is a list of materials. These are converted by the renderer fragment of their block.</summary>
    internal bool HoldsMaterials => Transform is RendererBase;
}
