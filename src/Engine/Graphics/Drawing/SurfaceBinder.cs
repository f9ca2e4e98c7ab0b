using Silk.NET.OpenGL;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>Selects the shader for a material, and passes the material's properties to it.</summary>
internal sealed class SurfaceBinder(ShaderLibrary library, TextureStore textures)
{
    private readonly SurfaceShaders shaders = new(library);
    private ShaderProgram? current;

    /// <summary>Call this after using other shaders. Otherwise, the next material may assume that its shader is still active.</summary>
    public void InvalidateShader() => current = null;

    /// <summary>Selects the shader for all materials that consist of a single colour.</summary>
    public ShaderProgram UsePlain(SurfaceFeatures features) => Use(features, "");

    private ShaderProgram Use(SurfaceFeatures features, string materialFeatures)
    {
        var program = shaders.Get(features, materialFeatures);
        if (program != current) program.Use();
        return current = program;
    }

    /// <summary>Selects the special shader of a material; see <see cref="MaterialLook.Special"/>.</summary>
    /// <param name="glowing">Whether to draw only the light that adds to the picture's glow.</param>
    public void UseSpecial(SurfaceFeatures features, MaterialLook look, Mesh mesh, bool glowing)
    {
        var sunFeatures = features & (SurfaceFeatures.Volume | SurfaceFeatures.SunMap);
        current = glowing ? library.Get(look.Special!, "GLOWING") : shaders.Get(sunFeatures, "", look.Special!);
        current.Use();
        var material = look.Material;
        var hasOwnColors = material.HasProperty("_PrimaryColor");
        current.Set("middle", (Vector3)mesh.Bounds.center);
        current.Set("arrowColor", Rgb(hasOwnColors ? material.GetColor("_PrimaryColor") : material.Color));
        current.Set("groundColor", Rgb(material.GetColor("_SecondaryColor")));
        const float defaultSpeed = 2;
        current.Set("speed", material.GetFloat("_Speed", defaultSpeed) / defaultSpeed);
        current.Set("opacity", material.Color.a);
    }

    private static Vector3 Rgb(Maths.Color color) => new(color.r, color.g, color.b);

    /// <summary>Selects the surface shader with the features that a material needs, and sets its textures and values.</summary>
    public void Use(SurfaceFeatures features, MaterialLook look)
    {
        var program = Use(features, look.Features);
        if (look.Features.Length == 0 && !look.IsBlended) return;

        var material = look.Material;
        if (material.MainTexture != null) textures.Bind(TextureUnits.Main, material.MainTexture);

        // With a source factor of One, blending doesn't multiply the colour by alpha, so the shader has to. In render textures, the colour
        // is multiplied already.
        var mustPremultiply = look.Source == BlendingFactor.One && material.MainTexture is not RenderTexture;
        if (look.IsBlended) program.Set("premultiply", mustPremultiply ? 1f : 0f);
        if (look.Features.Contains("NORMALS"))
        {
            textures.Bind(TextureUnits.Normals, material.GetTexture("_BumpMap"));
            program.Set("bumpScale", material.GetFloat("_BumpScale", 1));
        }

        if (look.Features.Contains("FINISH")) program.Set("finish", look.Finish);
        if (look.Features.Contains("METAL_MAP")) textures.Bind(TextureUnits.Metal, material.GetTexture("_MetallicGlossMap"));
        if (look.Features.Contains("OCCLUSION"))
        {
            textures.Bind(TextureUnits.Occlusion, material.GetTexture("_OcclusionMap"));
            program.Set("occlusionStrength", material.GetFloat("_OcclusionStrength", 1));
        }

        if (!look.Features.Contains("EMISSION")) return;
        if (material.GetTexture("_EmissionMap") is { } emission) textures.Bind(TextureUnits.Emission, emission);
        program.Set("emissionColor",
            material.HasProperty("_EmissionColor") ? CameraView.ToLinear(material.GetColor("_EmissionColor")) : Vector3.Zero);
    }
}
