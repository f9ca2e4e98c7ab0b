using Rollendra.Engine.Maths;
using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// The colours of all materials in one texture. Vertices name their row in it, so that things of any colour are drawn in one go, and
/// a new colour costs nothing.
/// </summary>
internal sealed class MaterialTable : IDisposable
{
    /// <summary>Each material has a row of two texels, that is eight numbers. Each line of the texture holds many rows.</summary>
    private const int TexelsPerRow = 2;
    private const int NumbersPerRow = TexelsPerRow * 4;
    private const int RowsPerLine = 256;
    private const int TexelsPerLine = RowsPerLine * TexelsPerRow;
    private const int NumbersPerLine = RowsPerLine * NumbersPerRow;
    private const int FirstLines = 4;

    /// <summary>After this many frames in which a material wasn't drawn, its row is free for another.</summary>
    private const int MaxFramesUnused = 600;

    private readonly GL gl;
    private readonly uint texture;
    private readonly Dictionary<Material, MaterialLook> looks = [];
    private readonly Stack<int> freeRows = [];
    private float[] numbers = new float[FirstLines * NumbersPerLine];
    private int rowCount;
    private int uploadedLines;
    private bool hasChanged;

    public MaterialTable(GL gl)
    {
        this.gl = gl;
        texture = gl.GenTexture();
        Missing = LookOf(new Material(Material.Unlit, "Missing") { Color = Color.Magenta });
    }

    /// <summary>For renderers that lack a material.</summary>
    public MaterialLook Missing { get; }

    /// <summary>The current look of a material. Its row is written if it is missing or outdated.</summary>
    public MaterialLook LookOf(Material? material)
    {
        if (material is null) return Missing;
        if (!looks.TryGetValue(material, out var look))
        {
            if (!freeRows.TryPop(out var row)) row = rowCount++;
            looks[material] = look = new MaterialLook(material, row);
        }

        look.LastUse = App.Clock.Frame;
        if (look.Refresh()) WriteRow(look);
        return look;
    }

    /// <summary>Writes the values that the shaders read of a material. Their order is the same there.</summary>
    private void WriteRow(MaterialLook look)
    {
        var start = look.Row * NumbersPerRow;
        if (start + NumbersPerRow > numbers.Length) Array.Resize(ref numbers, numbers.Length * 2);

        var material = look.Material;
        var color = material.Color;
        var style = SurfaceStyle.Of(material);
        var row = numbers.AsSpan(start, NumbersPerRow);

        // Shaders compute with linear light, to which the square of a colour comes close.
        row[0] = color.r * color.r;
        row[1] = color.g * color.g;
        row[2] = color.b * color.b;
        row[3] = style.Gloss;

        // One number holds two values, since no material has both: above 0 how strongly seams between tiles show, below 0 its own light.
        var hasTiles = style.Tiled && material.MainTexture == null;
        row[4] = (hasTiles ? 1 : 0) - style.SelfLight;
        row[5] = color.a;
        row[6] = material.MainTextureOffset.x;
        row[7] = material.MainTextureOffset.y;
        hasChanged = true;
    }

    /// <summary>Once a frame: forgets materials that nobody has drawn for long.</summary>
    public void FreeUnused()
    {
        if (App.Clock.Frame % MaxFramesUnused != 0) return;

        // A Dictionary, unlike a List, may lose entries while a loop runs over it.
        foreach (var (material, look) in looks)
        {
            if (look == Missing || App.Clock.Frame - look.LastUse <= MaxFramesUnused) continue;
            looks.Remove(material);
            freeRows.Push(look.Row);
        }
    }

    /// <summary>Uploads the table if it has changed, and binds its texture.</summary>
    public void Bind()
    {
        gl.ActiveTexture(TextureUnit.Texture0 + TextureUnits.Materials);
        gl.BindTexture(TextureTarget.Texture2D, texture);
        if (hasChanged) Upload();
        hasChanged = false;
    }

    /// <summary>Copies the table into its texture, which is enlarged if the table has grown.</summary>
    private void Upload()
    {
        var lines = numbers.Length / NumbersPerLine;
        ReadOnlySpan<float> data = numbers;
        if (lines == uploadedLines)
        {
            var usedLines = rowCount / RowsPerLine + 1;
            gl.TexSubImage2D(TextureTarget.Texture2D, 0, 0, 0, TexelsPerLine, (uint)usedLines, PixelFormat.Rgba, PixelType.Float, data);
            return;
        }

        gl.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat.Rgba32f, TexelsPerLine, (uint)lines, 0,
            PixelFormat.Rgba, PixelType.Float, data);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMinFilter, (int)GLEnum.Nearest);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMagFilter, (int)GLEnum.Nearest);
        uploadedLines = lines;
    }

    public void Dispose() => gl.DeleteTexture(texture);
}
