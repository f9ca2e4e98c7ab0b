using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using SkiaSharp;
using Gltf = SharpGLTF.Schema2;

namespace Rollendra.Engine.Models;

/// <summary>Converts the materials of a glTF model to the engine's materials.</summary>
internal sealed class MaterialReader(long maxPixels)
{
    private readonly Material plain = new(name: "Model");
    private readonly Dictionary<Gltf.Material, Material> materials = [];
    private readonly Dictionary<Gltf.Image, Texture2D> pictures = [];

    public long Pixels { get; private set; }

    /// <summary>Converts a material, or returns it from the cache.</summary>
    public Material Read(Gltf.Material? source)
    {
        if (source is null) return plain;
        if (materials.TryGetValue(source, out var material)) return material;

        var name = string.IsNullOrEmpty(source.Name) ? $"Material {source.LogicalIndex + 1}" : source.Name;
        material = new Material(source.Unlit ? Material.Unlit : Material.Standard, name);
        materials[source] = material;
        if ((source.FindChannel("BaseColor") ?? source.FindChannel("Diffuse")) is { } paint)
        {
            var color = paint.Color;
            material.Color = new Color(FromLinear(color.X), FromLinear(color.Y), FromLinear(color.Z), Math.Clamp(color.W, 0, 1));
            if (paint.Texture?.PrimaryImage is { } image) material.MainTexture = Read(image);
        }

        if (source.FindChannel("MetallicRoughness") is { } finish)
            material.SetFloat("_Glossiness", Math.Clamp(1 - finish.GetFactor("RoughnessFactor"), 0, 1));
        material.SetKeyword("_ALPHATEST_ON", source.Alpha == Gltf.AlphaMode.MASK);
        if (source.Alpha == Gltf.AlphaMode.BLEND) MakeTransparent(material);
        return material;
    }

    /// <summary>Converts a linear colour channel. The shaders square colours before lighting, so this takes the square root.</summary>
    private static float FromLinear(float channel) => MathF.Sqrt(Math.Clamp(channel, 0, 1));

    private static void MakeTransparent(Material material)
    {
        const int sourceAlpha = 5, oneMinusSourceAlpha = 10;
        material.SetFloat("_SrcBlend", sourceAlpha);
        material.SetFloat("_DstBlend", oneMinusSourceAlpha);
    }

    private Texture2D Read(Gltf.Image image)
    {
        if (pictures.TryGetValue(image, out var cached)) return cached;
        var bytes = image.Content.Content.ToArray();
        var size = SKBitmap.DecodeBounds(bytes);
        Pixels += (long)size.Width * size.Height;
        if (Pixels > maxPixels) throw new InvalidDataException("The model's pictures are too large.");

        // ImageFiles.Read() ignores the orientation in the EXIF data. That is right, because texture coordinates refer to the pixels as
        // they are stored.
        return pictures[image] = ImageFiles.Read(bytes, ImageFiles.MaxKeptSide)
            ?? throw new InvalidDataException($"A picture of the model {Texture2D.FaultOf(bytes)}");
    }
}
