namespace Rollendra.Engine.Graphics;

/// <summary>Surface properties for all materials with a certain name. A gloss set in the material itself takes precedence.</summary>
/// <param name="IsGround">Whether this is the ground of a level. Marbles reflect its colour on their underside.</param>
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
