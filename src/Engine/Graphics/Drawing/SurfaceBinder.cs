using Vector3 = System.Numerics.Vector3;
using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>Makes the shader ready for a material.</summary>
internal sealed class SurfaceBinder(ShaderLibrary library, TextureStore textures)
{
    private readonly SurfaceShaders shaders = new(library);
    private ShaderProgram? current;

    /// <summary>Other programs may have run since; the next use sets its own again.</summary>
    public void Forget() => current = null;

    public void Use(SurfaceFeatures features, MaterialLook look)
    {
        var program = shaders.Get(features, look.Features);
        if (program != current) program.Use();
        current = program;
        if (look.Features.Length == 0 && !look.IsBlended) return;

        var material = look.Material;
        if (material.MainTexture != null) textures.Bind(TextureUnits.Main, material.MainTexture);
        if (look.IsBlended) program.Set("premultiply", look.Source == BlendingFactor.One ? 1f : 0f);
        if (look.Features.Contains("NORMALS"))
        {
            textures.Bind(TextureUnits.Normals, material.GetTexture("_BumpMap"));
            program.Set("bumpScale", material.GetFloat("_BumpScale", 1));
        }

        if (look.Features.Contains("OCCLUSION"))
        {
            textures.Bind(TextureUnits.Occlusion, material.GetTexture("_OcclusionMap"));
            program.Set("occlusionStrength", material.GetFloat("_OcclusionStrength", 1));
        }

        if (!look.Features.Contains("EMISSION")) return;
        if (material.GetTexture("_EmissionMap") is { } emission) textures.Bind(TextureUnits.Emission, emission);
        program.Set("emissionColor", material.HasProperty("_EmissionColor") ? CameraView.Squared(material.GetColor("_EmissionColor")) : Vector3.Zero);
    }
}
