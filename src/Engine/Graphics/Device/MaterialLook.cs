using Silk.NET.OpenGL;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>What drawing has to know about a material, read from its values whenever they change.</summary>
internal sealed class MaterialLook(Material material, int row)
{
    private const int GeometryQueue = 2000;
    private const int LastOpaqueQueue = 2500;
    private const int TransparentQueue = 3000;
    private int queueSetting = int.MinValue;

    public Material Material => material;

    /// <summary>The material's row in the material table.</summary>
    public int Row => row;
    public int Version { get; private set; } = -1;
    public long LastUse { get; set; }
    public int Queue { get; private set; }
    public BlendingFactor Source { get; private set; }
    public BlendingFactor Destination { get; private set; }
    public bool WritesDepth { get; private set; }

    /// <summary>Drawn after everything opaque, the farthest first.</summary>
    public bool IsBlended { get; private set; }

    /// <summary>Whether the surface has holes where its texture is more than half transparent.</summary>
    public bool IsCutout { get; private set; }

    /// <summary>Whether the material is a single colour and nothing else. All such surfaces are drawn together.</summary>
    public bool IsPlain { get; private set; }

    /// <summary>The name of a shader of its own; null for the surface shader that nearly everything has.</summary>
    public string? Special { get; private set; }

    /// <summary>The features of the surface shader that it needs.</summary>
    public string Features { get; private set; } = "";

    /// <summary>How metallic the surface is, how strongly it mirrors the sun, and how strongly it mirrors everything else.</summary>
    public Vector3 Finish =>
        new(GetFraction("_Metallic", 0), GetFraction("_SpecularHighlights", 1), GetFraction("_GlossyReflections", 1));

    private static Vector3 DefaultFinish => new(0, 1, 1);

    /// <summary>Reads the material's values again, if they have changed.</summary>
    /// <returns>Whether they have.</returns>
    public bool Refresh()
    {
        if (Version == material.Version && queueSetting == material.RenderQueue) return false;
        Version = material.Version;
        queueSetting = material.RenderQueue;

        Source = ToBlendingFactor(material.GetFloat("_SrcBlend", 1));
        Destination = ToBlendingFactor(material.GetFloat("_DstBlend"));
        var isForParticles = material.Shader == Material.ParticlesUnlit;
        if (isForParticles && !material.HasProperty("_SrcBlend"))
        {
            Source = BlendingFactor.SrcAlpha;
            Destination = BlendingFactor.OneMinusSrcAlpha;
        }

        Special = material.Shader switch { Material.SpeedStrip => "strip", Material.LightCurtain => "curtain", _ => null };
        if (Special != null)
        {
            Source = BlendingFactor.One;
            Destination = BlendingFactor.OneMinusSrcAlpha;
        }

        IsCutout = material.IsKeywordEnabled("_ALPHATEST_ON");
        IsBlended = Source != BlendingFactor.One || Destination != BlendingFactor.Zero;
        var writesDepthByDefault = !isForParticles && Special == null;
        WritesDepth = material.GetFloat("_ZWrite", writesDepthByDefault ? 1 : 0) != 0;
        var defaultQueue = IsBlended ? TransparentQueue : GeometryQueue;
        Queue = queueSetting >= 0 ? queueSetting : defaultQueue;
        IsBlended |= Queue > LastOpaqueQueue;

        Features = ReadFeatures();
        IsPlain = Features == "" && !IsBlended;
        return true;
    }

    /// <summary>The parts of the surface shader that this material needs, each after a space.</summary>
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

    private float GetFraction(string key, float otherwise) => Math.Clamp(material.GetFloat(key, otherwise), 0, 1);

    private bool Has(string texture) => material.GetTexture(texture) != null;

    /// <param name="code">One of the numbers that levels store for blending.</param>
    private static BlendingFactor ToBlendingFactor(float code) => (int)code switch
    {
        0 => BlendingFactor.Zero,
        5 => BlendingFactor.SrcAlpha,
        10 => BlendingFactor.OneMinusSrcAlpha,
        _ => BlendingFactor.One,
    };
}
