/*
 * Holds the stored form of a material: a shader and an ordered list of keyed values, from which
 * MaterialProvider builds the live material by applying one property after another. The provider
 * also uses the record itself as a dictionary key, compared by reference, so a copy with equal
 * values isn't found there. Edits are therefore made on a clone, whose values TakeOver copies back
 * into the same record.
 */
using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Blocks;

/// <summary>A material as a level stores it: blocks refer to it by its name, and authors edit its values.</summary>
public sealed class LevelMaterial
{
    /// <summary>
    /// Also determines the file name, so saving after a rename writes a new file and deletes the
    /// old one, unless only the case changed.
    /// </summary>
    public string? Name { get; set; }

    /// <summary>"Standard" or "Unlit".</summary>
    public string? Shader { get; set; }

    /// <summary>Applied in this order.</summary>
    public List<LevelMaterialProperty> Properties { get; set; } = [];

    /// <summary>A new white material, with all properties that authors can edit.</summary>
    public static LevelMaterial CreateStandard() => new()
    {
        Name = "New Material",
        Shader = Material.Standard,
        Properties =
        [
            new("_Mode", LevelMaterialPropertyType.Mode, MaterialExtensions.Mode.Opaque),
            new("_Color", LevelMaterialPropertyType.Color, Color.White),
            new("_MainTex", LevelMaterialPropertyType.Texture, LevelMaterialTexture.Default),
            new("_METALLICGLOSSMAP", LevelMaterialPropertyType.Bool, false),
            new("_MetallicGlossMap", LevelMaterialPropertyType.Texture, LevelMaterialTexture.Default),
            new("_Metallic", LevelMaterialPropertyType.Float, 0f),
            new("_Glossiness", LevelMaterialPropertyType.Float, 0.5f),
            new("_NORMALMAP", LevelMaterialPropertyType.Bool, false),
            new("_BumpMap", LevelMaterialPropertyType.Texture, LevelMaterialTexture.Default),
            new("_BumpScale", LevelMaterialPropertyType.Float, 1f),
            new("_OcclusionMap", LevelMaterialPropertyType.Texture, LevelMaterialTexture.Default),
            new("_OcclusionStrength", LevelMaterialPropertyType.Float, 1f),
            new("_EMISSION", LevelMaterialPropertyType.Bool, false),
            new("_EmissionMap", LevelMaterialPropertyType.Texture, LevelMaterialTexture.Default),
            new("_EmissionColor", LevelMaterialPropertyType.Color, Color.Black),
            new("_SPECULARHIGHLIGHTS_OFF", LevelMaterialPropertyType.Bool, true),
            new("_SpecularHighlights", LevelMaterialPropertyType.Float, 1f),
            new("_GLOSSYREFLECTIONS_OFF", LevelMaterialPropertyType.Bool, true),
            new("_GlossyReflections", LevelMaterialPropertyType.Float, 1f),
        ],
    };

    /// <summary>
    /// The default texture has no path, so none is set and the material starts out plain white.
    /// </summary>
    public static LevelMaterial CreateUnlit() => new()
    {
        Name = "New Material",
        Shader = Material.Unlit,
        Properties =
        [
            new("_Color", LevelMaterialPropertyType.Color, Color.White),
            new("_MainTex", LevelMaterialPropertyType.Texture, LevelMaterialTexture.Default),
        ],
    };

    /// <summary>
    /// Case matters: "_METALLICGLOSSMAP" is a switch, but "_MetallicGlossMap" a texture. Returns
    /// the first match, or null if there is none.
    /// </summary>
    public LevelMaterialProperty? GetProperty(string id) => Properties.Find(property => property.Key == id);

    /// <summary>
    /// Creates new property objects, so that setting a value in the copy leaves this record
    /// unchanged. Their constructor checks each value again, and throws if one doesn't fit its
    /// type, such as null for a float.
    /// </summary>
    public LevelMaterial Clone() => new()
    {
        Name = Name,
        Shader = Shader,
        Properties = [.. Properties.Select(property => new LevelMaterialProperty(property.Key, property.Type, property.Value))],
    };

    public override string? ToString() => Name;
}
