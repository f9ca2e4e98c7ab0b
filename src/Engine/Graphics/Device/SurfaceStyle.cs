namespace Rollendra.Engine.Graphics;

/// <summary>How a material that says nothing about it shines, by its name.</summary>
/// <param name="IsGround">Its colour is what marbles mirror below them.</param>
public readonly record struct SurfaceStyle(float Gloss, bool Tiled = false, float SelfLight = 0, bool IsGround = false)
{
    private static readonly SurfaceStyle other = new(0.5f);

    public static Dictionary<string, SurfaceStyle> Named { get; } = [];

    internal static SurfaceStyle Of(Material material)
    {
        var style = Named.GetValueOrDefault(material.Name, other);
        return style with { Gloss = material.GetFloat("_Glossiness", style.Gloss) };
    }
}
