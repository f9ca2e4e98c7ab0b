using Rollendra.Engine.Maths;
using Silk.NET.OpenGL;
using Matrix4x4 = System.Numerics.Matrix4x4;
using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// The sun's shadow map around the point that a camera looks at. It projects the world along the sunlight onto a horizontal plane, so that
/// the texels are parallel to the blocks and shadow edges look straight. The stage (a level's static geometry) is drawn again only when it
/// has changed, or the sun or the view has moved. Moving objects are drawn into a copy of its map in each frame.
/// </summary>
internal sealed class SunMap(GL gl, int size) : IDisposable
{
    private const float TexelsPerUnit = 32;
    private const float DepthRange = 80;

    /// <summary>In units. If the view moves further, the stage is drawn again. Scales with the map's half width.</summary>
    private const float MaxMovement = 5;

    /// <summary>The half width, in units, at which <see cref="MaxMovement"/> applies unscaled.</summary>
    private const float DefaultHalfWidth = 24;
    private const int MaxAreas = 16;

    /// <summary>In texels. Added around each area to make up for rounding.</summary>
    private const int AreaMargin = 2;

    /// <summary>
    /// Two changed areas are merged if that adds at most this many unchanged texels, because copying them costs less than another call.
    /// </summary>
    private const int MaxWastedTexels = 128 * 128;

    /// <summary>The shadow map of the stage alone.</summary>
    private readonly (uint Texture, uint Framebuffer) stageMap = DepthMap.Make(gl, TextureUnits.SunMap, size);

    /// <summary>A copy of <see cref="stageMap"/> with the moving objects. This is the map that surfaces use.</summary>
    private readonly (uint Texture, uint Framebuffer) fullMap = DepthMap.Make(gl, TextureUnits.SunMap, size);

    /// <summary>The areas in which <see cref="fullMap"/> differs from <see cref="stageMap"/>.</summary>
    private readonly List<Area> changedAreas = [];
    private Vector3 center = new(float.MaxValue);

    /// <summary>Half the width of the area that the map covers, in units.</summary>
    private float halfWidth;

    /// <summary>The horizontal distance towards the sun per unit of height, along x and z.</summary>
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

    /// <summary>The width and height in texels.</summary>
    public int Size => size;

    /// <summary>The size of a texel in texture coordinates.</summary>
    public float Texel => 1f / size;

    /// <summary>Transforms from world space to the map's texture coordinates and depth, all from 0 to 1.</summary>
    public Matrix4x4 Lookup => toMap * Matrix4x4.CreateScale(0.5f) * Matrix4x4.CreateTranslation(0.5f, 0.5f, 0.5f);

    /// <summary>Draws the stage if its map is outdated, and then the moving objects.</summary>
    /// <param name="focus">The point that the camera looks at, and the radius of the visible area around it.</param>
    /// <param name="version">The version of the stage. It changes whenever the stage does.</param>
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
        var hasMoved = (focus.Middle - center).Length() > MaxMovement * halfWidth / DefaultHalfWidth;
        var hasNewSize = MathF.Abs(newHalfWidth - halfWidth) > halfWidth * 0.1f;
        if (hasMoved || hasNewSize || stageVersion != version || newSlant != slant)
        {
            slant = newSlant;
            halfWidth = newHalfWidth;
            stageVersion = version;
            center = focus.Middle;
            toMap = FindProjection();
            DrawStage(program, stage);
        }

        DrawMovers(program, view, movers);
        gl.Disable(EnableCap.DepthClamp);
    }

    /// <summary>Returns the matrix from world space to the map's clip space.</summary>
    private Matrix4x4 FindProjection()
    {
        // Rounding to whole texels keeps shadow edges from jumping a little with each new map.
        var texel = 2 * halfWidth / size;
        var middle = new Vector2(center.X - slant.X * center.Y, center.Z - slant.Y * center.Y) / texel;
        middle = new Vector2(MathF.Round(middle.X), MathF.Round(middle.Y)) * texel;

        // Moves each point along the sunlight to height 0, which is (x - slant.X * y, z - slant.Y * y), and scales the map to -1..1. Depth
        // is the distance below the centre.
        return new Matrix4x4(
            1 / halfWidth, 0, 0, 0,
            -slant.X / halfWidth, -slant.Y / halfWidth, -1 / DepthRange, 0,
            0, 1 / halfWidth, 0, 0,
            -middle.X / halfWidth, -middle.Y / halfWidth, center.Y / DepthRange, 1);
    }

    /// <summary>Draws the stage into its own map.</summary>
    private void DrawStage(ShaderProgram program, GpuStage? stage)
    {
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, stageMap.Framebuffer);
        gl.Clear(ClearBufferMask.DepthBufferBit);

        // All of fullMap is now outdated.
        changedAreas.Clear();
        changedAreas.Add(new Area(0, 0, size, size));
        if (stage == null) return;
        program.Set("toMap", toMap);
        InstanceData.UseIdentity(gl);
        stage.DrawCasters(new Frustum(toMap));
    }

    /// <summary>Copies the stage's map over the moving objects of the last frame, and draws them again where they are now.</summary>
    private void DrawMovers(ShaderProgram program, CameraView view, CasterPainter movers)
    {
        gl.BindFramebuffer(FramebufferTarget.ReadFramebuffer, stageMap.Framebuffer);
        gl.BindFramebuffer(FramebufferTarget.DrawFramebuffer, fullMap.Framebuffer);
        foreach (var (left, bottom, right, top) in changedAreas)
        {
            gl.BlitFramebuffer(left, bottom, right, top, left, bottom, right, top,
                ClearBufferMask.DepthBufferBit, BlitFramebufferFilter.Nearest);
        }

        movers.Collect(view.Mask, new Frustum(toMap));

        // Shadows run along the sunlight. They are followed down to DepthRange below their objects.
        var shadowPath = new Vector3(slant.X, 1, slant.Y) * -DepthRange;
        if (!view.Camera.NeverCull) movers.KeepVisible(view.Frustum, shadowPath);
        changedAreas.Clear();
        for (var i = 0; i < movers.Count; i++) AddChangedArea(ShadowArea(movers.BoundsOf(i)));
        if (changedAreas.Count == 0) return;

        gl.BindFramebuffer(FramebufferTarget.Framebuffer, fullMap.Framebuffer);
        program.Set("toMap", toMap);
        movers.Draw();
    }

    /// <summary>
    /// Marks an area to be restored in the next frame. Areas close to each other are merged. Those far apart aren't, because two cogs in
    /// opposite corners would cause the whole map to be copied.
    /// </summary>
    private void AddChangedArea(Area area)
    {
        if (area.IsEmpty) return;
        for (var i = 0; i < changedAreas.Count; i++)
        {
            var both = changedAreas[i].With(area);
            var isFarApart = both.Texels > changedAreas[i].Texels + area.Texels + MaxWastedTexels;
            if (isFarApart && changedAreas.Count < MaxAreas) continue;
            changedAreas[i] = both;
            return;
        }

        changedAreas.Add(area);
    }

    /// <summary>Returns the area of the map that a box covers.</summary>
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

        // Converts from clip space, in which the map goes from -1 to 1. Clamping prevents an overflow for objects far away.
        int TexelAt(float value) => (int)Math.Clamp((value * 0.5f + 0.5f) * size, -size, 2 * size);
    }

    public void Bind()
    {
        gl.ActiveTexture(TextureUnit.Texture0 + TextureUnits.SunMap);
        gl.BindTexture(TextureTarget.Texture2D, fullMap.Texture);
    }

    public void Dispose()
    {
        foreach (var (texture, framebuffer) in ((uint, uint)[])[stageMap, fullMap])
        {
            gl.DeleteTexture(texture);
            gl.DeleteFramebuffer(framebuffer);
        }
    }
}
