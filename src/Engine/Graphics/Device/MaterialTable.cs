using Rollendra.Engine.Maths;
using Silk.NET.OpenGL;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// The colours of all materials in one texture. Vertices name their row in it, so that things of any colour are drawn in one go, and
/// a new colour costs nothing.
/// </summary>
internal sealed class MaterialTable : IDisposable
{
    private const int RowsAcross = 256;
    private const int TexelsPerRow = 2;
    private const int FramesUnused = 600;

    private readonly GL gl;
    private readonly uint texture;
    private readonly Dictionary<Material, MaterialLook> looks = [];
    private readonly Stack<int> freeRows = [];
    private float[] texels = new float[RowsAcross * TexelsPerRow * 4 * 4];
    private int rows;
    private int uploadedLines;
    private bool changed;

    public MaterialTable(GL gl)
    {
        this.gl = gl;
        texture = gl.GenTexture();
        Missing = Look(new Material(Material.Unlit, "Missing") { Color = Color.Magenta });
    }

    /// <summary>For renderers that lack a material.</summary>
    public MaterialLook Missing { get; }

    public MaterialLook Look(Material? material)
    {
        if (material is null) return Missing;
        if (!looks.TryGetValue(material, out var look))
            looks[material] = look = new MaterialLook(material, freeRows.TryPop(out var row) ? row : rows++);
        look.LastUse = App.Clock.Frame;
        if (look.Refresh()) Write(look);
        return look;
    }

    private void Write(MaterialLook look)
    {
        var at = look.Row * TexelsPerRow * 4;
        if (at + TexelsPerRow * 4 > texels.Length) Array.Resize(ref texels, texels.Length * 2);

        var material = look.Material;
        var color = material.Color;
        var style = SurfaceStyle.Of(material);
        texels[at] = color.r * color.r;
        texels[at + 1] = color.g * color.g;
        texels[at + 2] = color.b * color.b;
        texels[at + 3] = style.Gloss;
        texels[at + 4] = (style.Tiled && material.MainTexture == null ? 1 : 0) - style.SelfLight;
        texels[at + 5] = color.a;
        texels[at + 6] = material.MainTextureOffset.x;
        texels[at + 7] = material.MainTextureOffset.y;
        changed = true;
    }

    /// <summary>Once a frame: forgets materials that nobody has drawn for long.</summary>
    public void Tidy()
    {
        if (App.Clock.Frame % FramesUnused != 0) return;
        foreach (var look in looks.Values.Where(look => look != Missing && App.Clock.Frame - look.LastUse > FramesUnused).ToArray())
        {
            looks.Remove(look.Material);
            freeRows.Push(look.Row);
        }
    }

    /// <summary>Uploads the table if it has changed, and binds its texture.</summary>
    public void Bind()
    {
        gl.ActiveTexture(TextureUnit.Texture0 + TextureUnits.Materials);
        gl.BindTexture(TextureTarget.Texture2D, texture);
        if (changed) Upload();
        changed = false;
    }

    private void Upload()
    {
        var lines = texels.Length / (RowsAcross * TexelsPerRow * 4);
        ReadOnlySpan<float> data = texels;
        if (lines == uploadedLines)
        {
            var used = rows / RowsAcross + 1;
            gl.TexSubImage2D(TextureTarget.Texture2D, 0, 0, 0, RowsAcross * TexelsPerRow, (uint)used,
                PixelFormat.Rgba, PixelType.Float, data);
            return;
        }

        gl.TexImage2D(TextureTarget.Texture2D, 0, InternalFormat.Rgba32f, RowsAcross * TexelsPerRow, (uint)lines, 0,
            PixelFormat.Rgba, PixelType.Float, data);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMinFilter, (int)GLEnum.Nearest);
        gl.TexParameter(TextureTarget.Texture2D, TextureParameterName.TextureMagFilter, (int)GLEnum.Nearest);
        uploadedLines = lines;
    }

    public void Dispose() => gl.DeleteTexture(texture);
}
