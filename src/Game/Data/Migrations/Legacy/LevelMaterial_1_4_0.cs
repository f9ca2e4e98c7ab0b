using Rollendra.Game.Blocks;

namespace Rollendra.Game.Data;

/// <summary>A material from 1.2.0 to 1.4.0, when materials were saved in the level's file.</summary>
public sealed class LevelMaterial_1_4_0
{
    public string? Name;
    public Color Color;

    /// <summary>Name of a file in the level's folder.</summary>
    public string? Texture;
    public bool Emission;
    public Color EmissionColor;

    /// <summary>Converts the material to the current format.</summary>
    public LevelMaterial create()
    {
        var material = LevelMaterial.CreateStandard();
        material.Name = Name;
        Set("_Color", Color);
        if (!string.IsNullOrEmpty(Texture)) Set("_MainTex", LevelMaterialTexture.Default with { Path = Texture });
        Set("_EMISSION", Emission);
        if (EmissionColor.WithAlpha(1) != Color.Black) Set("_EmissionColor", EmissionColor);

        // The old format has no glossiness. Migrated materials are fully glossy, unlike new ones.
        Set("_Glossiness", 1f);
        Set("_Mode", Color.a == 1 ? MaterialExtensions.Mode.Opaque : MaterialExtensions.Mode.Fade);
        return material;

        void Set(string key, object value) => material.GetProperty(key)!.Value = value;
    }
}
