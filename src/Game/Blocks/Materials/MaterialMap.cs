using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Blocks;

/// <summary>The material in one slot of a block. The key is the name of the material that was there originally.</summary>
/// <param name="Missing">The name of the material that the author chose, if the open level lacks it; otherwise null.</param>
public sealed record MaterialMap(string Key, Material Material, string? Missing = null)
{
    /// <summary>The name under which the author's choice is stored.</summary>
    public string Name => Missing ?? Material.Name;

    /// <summary>Compares the materials, but not the keys of their slots.</summary>
    public bool IsSameAs(MaterialMap other) => ReferenceEquals(Material, other.Material) && Missing == other.Missing;
}
