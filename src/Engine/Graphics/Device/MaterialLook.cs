using Silk.NET.OpenGL;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>The settings for drawing a material. They are derived from its properties, and updated when these change.</summary>
internal sealed class MaterialLook(Material material, int index)
{
    private const int GeometryQueue = 2000;
    private const int LastOpaqueQueue = 2500;
    private const int TransparentQueue = 3000;
    private int queueSetting = int.MinValue;

    public Material Material => material;

    /// <summary>The material's index in the <see cref="MaterialTable"/>.</summary>
    public int Index => index;
    public int Version { get; private set; } = -1;
    public long LastUse { get; set; }
    public int Queue { get; private set; }
    public BlendingFactor Source { get; private set; }
    public BlendingFactor Destination { get; private set; }
    public bool WritesDepth { get; private set; }

    /// <summary>Whether the material is drawn after all opaque ones, and sorted back to front.</summary>
    public bool IsBlended { get; private set; }

    /// <summary>Whether pixels with an alpha below 0.5 are discarded.</summary>
    public bool IsCutout { get; private set; }

    /// <summary>Whether the material is opaque and has only a colour. All such materials share a shader and can share draw calls.</summary>
    public bool IsPlain { get; private set; }

    /// <summary>Whether seams divide the surface into tiles.</summary>
    public bool HasTiles { get; private set; }

    /// <summary>The name of the shader for special materials. Null for the surface shader, which nearly all materials use.</summary>
    public string? Special { get; private set; }

    /// <summary>The features of the surface shader that the material needs, each after a space.</summary>
    public string Features { get; private set; } = "";

    /// <summary>X: how metallic the surface is. Y: the strength of the sun's highlight. Z: the strength of all other reflections.</summary>
    public Vector3 Finish =>
        new(GetFraction("_Metallic", 0), GetFraction("_SpecularHighlights", 1), GetFraction("_GlossyReflections", 1));

    private static Vector3 DefaultFinish => new(0, 1, 1);

    /// <summary>Updates all settings if the material has changed. Returns whether it has.</summary>
    public bool Refresh()
    {
        if (Version == material.Version && queueSetting == material.RenderQueue) return false;
        Version = material.Version;
        queueSetting = material.RenderQueue;

        var isForParticles = material.Shader == Material.ParticlesUnlit;
        Special = material.Shader switch { Material.SpeedStrip => "strip", Material.LightCurtain => "curtain", _ => null };
        (Source, Destination) = ReadBlendingFactors(isForParticles);
        IsCutout = material.IsKeywordEnabled("_ALPHATEST_ON");
        var writesDepthByDefault = !isForParticles && Special == null;
        WritesDepth = material.GetFloat("_ZWrite", writesDepthByDefault ? 1 : 0) != 0;

        // An opaque material can still be drawn with the transparent ones, if its queue says so.
        var isTransparent = Source != BlendingFactor.One || Destination != BlendingFactor.Zero;
        var defaultQueue = isTransparent ? TransparentQueue : GeometryQueue;
        Queue = queueSetting >= 0 ? queueSetting : defaultQueue;
        IsBlended = isTransparent || Queue > LastOpaqueQueue;

        Features = ReadFeatures();
        IsPlain = Features == "" && !IsBlended;
        HasTiles = SurfaceStyle.Of(material).Tiled && material.MainTexture == null;
        return true;
    }

    private (BlendingFactor Source, BlendingFactor Destination) ReadBlendingFactors(bool isForParticles)
    {
        if (Special != null) return (BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha);
        if (isForParticles && !material.HasProperty("_SrcBlend")) return (BlendingFactor.SrcAlpha, BlendingFactor.OneMinusSrcAlpha);
        return (ToBlendingFactor(material.GetFloat("_SrcBlend", 1)), ToBlendingFactor(material.GetFloat("_DstBlend")));
    }

    private string ReadFeatures()
    {
        if (Special != null) return "";
        var isUnlit = material.Shader is Material.Unlit or Material.ParticlesUnlit;
        var features = isUnlit ? " UNLIT" : "";
        if (material.MainTexture != null) features += " TEXTURE";
        if (IsCutout) features += " CUTOUT";
        if (isUnlit) return features;
        if (Has("_BumpMap") && material.IsKeywordEnabled("_NORMALMAP")) features += " NORMALS";
        if (Has("_MetallicGlossMap") && material.IsKeywordEnabled("_METALLICGLOSSMAP")) features += " FINISH METAL_MAP";
        else if (Finish != DefaultFinish) features += " FINISH";
        if (Has("_OcclusionMap")) features += " OCCLUSION";
        if (!material.IsKeywordEnabled("_EMISSION")) return features;
        return features + (Has("_EmissionMap") ? " EMISSION EMISSION_TEXTURE" : " EMISSION");
    }

    private float GetFraction(string key, float defaultValue) => Math.Clamp(material.GetFloat(key, defaultValue), 0, 1);

    private bool Has(string texture) => material.GetTexture(texture) != null;

    /// <param name="code">The number that stands for the blending factor in level files.</param>
    private static BlendingFactor ToBlendingFactor(float code) => (int)code switch
    {
        0 => BlendingFactor.Zero,
        5 => BlendingFactor.SrcAlpha,
        10 => BlendingFactor.OneMinusSrcAlpha,
        _ => BlendingFactor.One,
    };
}
