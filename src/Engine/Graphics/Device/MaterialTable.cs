using Rollendra.Engine.Maths;
using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// Stores the colours of all materials in one texture. Vertices contain the index of their material, so that objects of different colours
/// can share a draw call.
/// </summary>
internal sealed class MaterialTable : IDisposable
{
    /// <summary>Each material takes two texels, which hold eight numbers. They are arranged in rows of 256 materials.</summary>
    private const int TexelsPerMaterial = 2;
    private const int NumbersPerMaterial = TexelsPerMaterial * 4;
    private const int MaterialsPerRow = 256;
    private const int TexelsPerRow = MaterialsPerRow * TexelsPerMaterial;
    private const int NumbersPerRow = MaterialsPerRow * NumbersPerMaterial;
    private const int InitialRows = 4;

    /// <summary>A material is removed from the table after this many frames without a use.</summary>
    private const int MaxFramesUnused = 600;

    private readonly GL gl;
    private readonly uint texture;
    private readonly Dictionary<Material, MaterialLook> looks = [];
    private readonly Stack<int> freeIndices = [];
    private float[] numbers = new float[InitialRows * NumbersPerRow];
    private int nextIndex;

    /// <summary>The height of the texture on the graphics card.</summary>
    private int uploadedRows;
    private bool hasChanged;

    public MaterialTable(GL gl)
    {
        this.gl = gl;
        texture = gl.GenTexture();
        Missing = LookOf(new Material(Material.Unlit, "Missing") { Color = Color.Magenta });
    }

    /// <summary>The fallback for renderers without a material.</summary>
    public MaterialLook Missing { get; }

    /// <summary>Returns the current settings for drawing a material. Adds or updates the material in the table if necessary.</summary>
    public MaterialLook LookOf(Material? material)
    {
        if (material is null) return Missing;
        if (!looks.TryGetValue(material, out var look))
        {
            if (!freeIndices.TryPop(out var index)) index = nextIndex++;
            looks[material] = look = new MaterialLook(material, index);
        }

        look.LastUse = App.Clock.Frame;
        if (look.Refresh()) Write(look);
        return look;
    }

    /// <summary>Writes a material into the table, in the order in which "surface.vert" reads the values.</summary>
    private void Write(MaterialLook look)
    {
        var start = look.Index * NumbersPerMaterial;
        if (start + NumbersPerMaterial > numbers.Length) Array.Resize(ref numbers, numbers.Length * 2);

        var material = look.Material;
        var color = material.Color;
        var style = SurfaceStyle.Of(material);
        var values = numbers.AsSpan(start, NumbersPerMaterial);

        // Shaders compute in linear light. Squaring the colour is a good approximation.
        values[0] = color.r * color.r;
        values[1] = color.g * color.g;
        values[2] = color.b * color.b;
        values[3] = style.Gloss;

        // A positive number is the strength of the seams between tiles, a negative one the material's own light. No material has both.
        values[4] = (look.HasTiles ? 1 : 0) - style.SelfLight;
        values[5] = color.a;
        values[6] = material.MainTextureOffset.x;
        values[7] = material.MainTextureOffset.y;
        hasChanged = true;
    }

    /// <summary>Removes unused materials. Call this in every frame: it checks only once in <see cref="MaxFramesUnused"/> frames.</summary>
    public void FreeUnused()
    {
        if (App.Clock.Frame % MaxFramesUnused != 0) return;

        // Unlike a List, a Dictionary allows removing entries during enumeration.
        foreach (var (material, look) in looks)
        {
            if (look == Missing || App.Clock.Frame - look.LastUse <= MaxFramesUnused) continue;
            looks.Remove(material);
            freeIndices.Push(look.Index);
        }
    }

    /// <summary>Binds the texture. Uploads it first if the table has changed.</summary>
    public void Bind()
    {
        gl.ActiveTexture(TextureUnit.Texture0 + TextureUnits.Materials);
        gl.BindTexture(TextureTarget.Texture2D, texture);
        if (hasChanged) Upload();
        hasChanged = false;
    }

    /// <summary>Copies the table into the texture. If the table has grown, the texture is created again with the new size.</summary>
    private void Upload()
    {
        var rows = numbers.Length / NumbersPerRow;
        ReadOnlySpan<float> data = numbers;
        if (rows == uploadedRows)
        {
            var usedRows = nextIndex / MaterialsPerRow + 1;
            gl.TexSubImage2D(TextureTarget.Texture2D, 0, 0, 0, TexelsPerRow, (uint)usedRows, PixelFormat.Rgba, PixelType.Float, data);
            return;
        }

        gl.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat.Rgba32f, TexelsPerRow, (uint)rows, 0,
            PixelFormat.Rgba, PixelType.Float, data);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMinFilter, (int)GLEnum.Nearest);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMagFilter, (int)GLEnum.Nearest);
        uploadedRows = rows;
    }

    public void Dispose() => gl.DeleteTexture(texture);
}
