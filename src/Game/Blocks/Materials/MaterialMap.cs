using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Blocks;

/// <summary>A material in use, and the name of the one whose place it has taken.</summary>
/// <param name="Missing">What the author chose, where the open level has no material of that name.</param>
public sealed record MaterialMap(string Key, Material Material, string? Missing = null)
{
    /// <summary>Under which the choice is stored.</summary>
    public string Name => Missing ?? Material.Name;

    /// <summary>Whatever places the two belong to.</summary>
    public bool IsSameAs(MaterialMap other) => ReferenceEquals(Material, other.Material) && Missing == other.Missing;
}
