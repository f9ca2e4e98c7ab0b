namespace Rollendra.Engine.Graphics;

/// <summary>How a material that says nothing about it shines, by its name: the materials of a level are known by theirs.</summary>
internal readonly record struct SurfaceStyle(float Gloss, bool Tiled = false, float SelfLight = 0)
{
    private static readonly SurfaceStyle other = new(0.5f);

    private static readonly Dictionary<string, SurfaceStyle> named = new()
    {
        ["Floor"] = new(0.35f, Tiled: true),
        ["FloorAlt"] = new(0.35f, Tiled: true),
        ["Medium"] = new(0.35f),
        ["Light"] = new(0.5f),
        ["Finish"] = new(0.8f),
        ["FinishAlt"] = new(0.8f),
        ["Accent"] = new(0.9f, SelfLight: 0.2f),
        ["Steel"] = new(1),
    };

    public static SurfaceStyle Of(Material material)
    {
        var style = named.GetValueOrDefault(material.Name, other);
        return style with { Gloss = material.GetFloat("_Glossiness", style.Gloss) };
    }
}
