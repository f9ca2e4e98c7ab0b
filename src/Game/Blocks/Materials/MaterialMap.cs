using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Blocks;

/// <summary>The material in one slot of a block. The key is the name of the material that was there originally.</summary>
/// <param name="Missing">The name of the chosen material, if the open level doesn't have it and another one is shown instead.</param>
public sealed record MaterialMap(string Key, Material Material, string? Missing = null)
{
    /// <summary>The name of the chosen material, even if it is missing.</summary>
    public string Name => Missing ?? Material.Name;

    /// <summary>Compares the materials, but not their slots.</summary>
    public bool IsSameAs(MaterialMap other) => ReferenceEquals(Material, other.Material) && Missing == other.Missing;
}
