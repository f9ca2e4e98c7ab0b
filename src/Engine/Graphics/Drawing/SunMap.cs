using Rollendra.Engine.Maths;
using Silk.NET.OpenGL;
using Matrix4x4 = System.Numerics.Matrix4x4;
using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// The sun's shadow map, laid around the middle of a view. It is horizontal and sheared along the light, so that its texels run parallel
/// to the blocks and shadow edges come out straight. The stage (a level's still geometry) is drawn again only when it has changed, the
/// sun has turned or the view has moved on. Moving things are drawn into a copy of the map in each frame.
/// </summary>
internal sealed class SunMap(GL gl, int size) : IDisposable
{
    private const float TexelsPerUnit = 32;
    private const float DepthRange = 80;

    /// <summary>In units. How far a view may move before the stage is drawn again, if its map has the default half width.</summary>
    private const float Tolerance = 5;
    private const float DefaultHalfWidth = 24;
    private const int MaxAreas = 16;

    /// <summary>In texels. Makes up for rounding at the border of an area.</summary>
    private const int AreaMargin = 2;

    /// <summary>
    /// Two changed areas are copied as one if that adds at most this many unchanged texels: another copy would cost more.
    /// </summary>
    private const int WorthSkipping = 128 * 128;

    /// <summary>The map of the stage alone, and its copy, into which moving things are drawn too.</summary>
    private readonly (uint Texture, uint Framebuffer) resting = DepthMap.Make(gl, TextureUnits.SunMap, size);
    private readonly (uint Texture, uint Framebuffer) live = DepthMap.Make(gl, TextureUnits.SunMap, size);

    /// <summary>Where the copy differs from the map of the stage.</summary>
    private readonly List<Area> changedAreas = [];
    private Vector3 center = new(float.MaxValue);

    /// <summary>In units. Half of the map's width in the world.</summary>
    private float halfWidth;

    /// <summary>How far sunlight runs along x and z while it falls by one unit.</summary>
    private Vector2 slant;
    private int stageVersion = -1;
    private Matrix4x4 toMap;

    private readonly record struct Area(int Left, int Bottom, int Right, int Top)
    {
        public bool IsEmpty => Right <= Left || Top <= Bottom;

        public int Texels => (Right - Left) * (Top - Bottom);

        public Area With(Area other) =>
            new(Math.Min(Left, other.Left), Math.Min(Bottom, other.Bottom), Math.Max(Right, other.Right), Math.Max(Top, other.Top));
    }

    /// <summary>In texels: its width and height.</summary>
    public int Size => size;

    public float Texel => 1f / size;

    /// <summary>From the world to the texture, depth included.</summary>
    public Matrix4x4 Lookup => toMap * Matrix4x4.CreateScale(0.5f) * Matrix4x4.CreateTranslation(0.5f, 0.5f, 0.5f);

    /// <summary>Draws the shadows of moving things, and before that those of the stage if its map is outdated.</summary>
    /// <param name="focus">The middle of what the view shows, and how far around it the view reaches.</param>
    public void Draw(
        ShaderProgram program, CameraView view, (Vector3 Middle, float Reach) focus, GpuStage? stage, int version, CasterPainter movers)
    {
        var sun = view.Block.Sun;
        var newSlant = new Vector2(sun.X, sun.Z) / MathF.Max(sun.Y, SceneLights.MinSunHeight);
        var newHalfWidth = MathF.Max(size / TexelsPerUnit / 2, focus.Reach);
        gl.Disable(EnableCap.ScissorTest);
        gl.Enable(EnableCap.DepthClamp);
        gl.Viewport(0, 0, (uint)size, (uint)size);
        program.Use();
        var hasMoved = (focus.Middle - center).Length() > Tolerance * halfWidth / DefaultHalfWidth;
        var hasNewSize = MathF.Abs(newHalfWidth - halfWidth) > halfWidth * 0.1f;
        if (hasMoved || hasNewSize || stageVersion != version || newSlant != slant)
        {
            slant = newSlant;
            halfWidth = newHalfWidth;
            stageVersion = version;
            center = focus.Middle;
            toMap = FindProjection();
            DrawResting(program, stage);
        }

        DrawMovers(program, view, movers);
        gl.Disable(EnableCap.DepthClamp);
    }

    /// <summary>From the world to the map's clip space. A point's height shifts it along the light, to where its shadow falls.</summary>
    private Matrix4x4 FindProjection()
    {
        // Always on the same grid of texels, or shadow edges would jump a little with each new map.
        var texel = 2 * halfWidth / size;
        var middle = new Vector2(center.X - slant.X * center.Y, center.Z - slant.Y * center.Y) / texel;
        middle = new Vector2(MathF.Round(middle.X), MathF.Round(middle.Y)) * texel;
        return new Matrix4x4(
            1 / halfWidth, 0, 0, 0,
            -slant.X / halfWidth, -slant.Y / halfWidth, -1 / DepthRange, 0,
            0, 1 / halfWidth, 0, 0,
            -middle.X / halfWidth, -middle.Y / halfWidth, center.Y / DepthRange, 1);
    }

    /// <summary>
    /// Draws the map of the stage alone. The copy with the moving things is outdated by that, so all of it counts as changed.
    /// </summary>
    private void DrawResting(ShaderProgram program, GpuStage? stage)
    {
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, resting.Framebuffer);
        gl.Clear(ClearBufferMask.DepthBufferBit);
        changedAreas.Clear();
        changedAreas.Add(new Area(0, 0, size, size));
        if (stage == null) return;
        program.Set("toMap", toMap);
        InstanceData.UseIdentity(gl);
        stage.DrawCasters(new Frustum(toMap));
    }

    /// <summary>Restores the map of the stage where things were drawn last, then draws them where they are now.</summary>
    private void DrawMovers(ShaderProgram program, CameraView view, CasterPainter movers)
    {
        gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, resting.Framebuffer);
        gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, live.Framebuffer);
        foreach (var (left, bottom, right, top) in changedAreas)
        {
            gl.BlitFramebuffer(left, bottom, right, top, left, bottom, right, top,
                ClearBufferMask.DepthBufferBit, BlitFramebufferFilter.Nearest);
        }

        movers.Collect(view.Mask, new Frustum(toMap));
        if (!view.Camera.NeverCull) movers.KeepSeen(view.Frustum, new Vector3(slant.X, 1, slant.Y) * -DepthRange);
        changedAreas.Clear();
        for (var i = 0; i < movers.Count; i++) AddChangedArea(ShadowArea(movers.BoundsOf(i)));
        if (changedAreas.Count == 0) return;

        gl.BindFramebuffer(FramebufferTarget.Framebuffer, live.Framebuffer);
        program.Set("toMap", toMap);
        movers.Draw();
    }

    /// <summary>
    /// Notes an area of the map that has to be restored. Things far apart get an area each; otherwise two cogs in opposite corners would
    /// have the whole map copied.
    /// </summary>
    private void AddChangedArea(Area area)
    {
        if (area.IsEmpty) return;
        for (var i = 0; i < changedAreas.Count; i++)
        {
            var both = changedAreas[i].With(area);
            var isFarApart = both.Texels > changedAreas[i].Texels + area.Texels + WorthSkipping;
            if (isFarApart && changedAreas.Count < MaxAreas) continue;
            changedAreas[i] = both;
            return;
        }

        changedAreas.Add(area);
    }

    /// <summary>The texels that the shadow of a box can cover.</summary>
    private Area ShadowArea(Bounds bounds)
    {
        var low = new Vector2(float.MaxValue);
        var high = new Vector2(float.MinValue);
        for (var corner = 0; corner < 8; corner++)
        {
            var inMap = Vector3.Transform(BoxPiece.CornerOf(bounds.Min, bounds.Max, corner), toMap);
            low = Vector2.Min(low, new Vector2(inMap.X, inMap.Y));
            high = Vector2.Max(high, new Vector2(inMap.X, inMap.Y));
        }

        return new Area(
            Math.Max(TexelAt(low.X) - AreaMargin, 0), Math.Max(TexelAt(low.Y) - AreaMargin, 0),
            Math.Min(TexelAt(high.X) + AreaMargin, size), Math.Min(TexelAt(high.Y) + AreaMargin, size));

        // From clip space, where the map reaches from -1 to 1. The limits keep far things from overflowing.
        int TexelAt(float value) => (int)Math.Clamp((value * 0.5f + 0.5f) * size, -size, 2 * size);
    }

    public void Bind()
    {
        gl.ActiveTexture(TextureUnit.Texture0 + TextureUnits.SunMap);
        gl.BindTexture(TextureTarget.Texture2D, live.Texture);
    }

    public void Dispose()
    {
        foreach (var (texture, framebuffer) in ((uint, uint)[])[resting, live])
        {
            gl.DeleteTexture(texture);
            gl.DeleteFramebuffer(framebuffer);
        }
    }
}
