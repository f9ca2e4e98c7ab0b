namespace Rollendra.Engine.Graphics;

/// <summary>How the surface of a material with a certain name looks. If the material has its own gloss, that comes first.</summary>
/// <param name="IsGround">Whether marbles mirror its colour on their underside.</param>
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
