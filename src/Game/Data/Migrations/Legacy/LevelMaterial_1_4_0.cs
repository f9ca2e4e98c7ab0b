using Rollendra.Game.Blocks;

namespace Rollendra.Game.Data;

/// <summary>A material between 1.2.0 and 1.4.1, when it was still part of its level's record.</summary>
public sealed class LevelMaterial_1_4_0
{
    public string? Name;
    public Color Color;

    /// <summary>A file in the level's folder.</summary>
    public string? Texture;
    public bool Emission;
    public Color EmissionColor;

    /// <summary>The same material in the present form.</summary>
    public LevelMaterial create()
    {
        var material = LevelMaterial.CreateStandard();
        material.Name = Name;
        Set("_Color", Color);
        if (!string.IsNullOrEmpty(Texture)) Set("_MainTex", LevelMaterialTexture.Default with { Path = Texture });
        Set("_EMISSION", Emission);
        if (EmissionColor.WithAlpha(1) != Color.Black) Set("_EmissionColor", EmissionColor);
        Set("_Glossiness", 1f);
        Set("_Mode", Color.a == 1 ? MaterialExtensions.Mode.Opaque : MaterialExtensions.Mode.Fade);
        return material;

        void Set(string key, object value) => material.GetProperty(key)!.Value = value;
    }
}
