using Rollendra.Engine.Maths;
using Silk.NET.OpenGL;
using Matrix4x4 = System.Numerics.Matrix4x4;
using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;

namespace Rollendra.Engine.Graphics;

/// <summary>
/// The sun's shadow map of the area that a camera sees. It projects the world along the sunlight onto a horizontal plane, so that
/// the texels are parallel to the blocks and shadow edges look straight. The stage (a level's static geometry) is drawn again only when it
/// has changed, or the sun or the view has moved. Moving objects are drawn into a copy of its map in each frame. Surfaces use a blurred
/// version of that copy.
/// </summary>
internal sealed class SunMap(GL gl, ShaderLibrary shaders, uint emptyArray, int size, int detail) : IDisposable
{
    private const float MaxTexelsPerUnit = 28;
    private const float DepthRange = 80;

    /// <summary>As a fraction of the map's half width. If the view moves further, the stage is drawn again.</summary>
    private const float MaxMovement = 0.2f;

    /// <summary>In texels. Added around each area to make up for rounding.</summary>
    private const int AreaMargin = 2;

    /// <summary>The shadow map of the stage alone.</summary>
    private readonly (uint Texture, uint Framebuffer) stageMap = DepthMap.Make(gl, TextureUnits.SharpSunMap, size, compares: false);

    /// <summary>A copy of <see cref="stageMap"/> with the moving objects.</summary>
    private readonly (uint Texture, uint Framebuffer) fullMap = DepthMap.Make(gl, TextureUnits.SharpSunMap, size, compares: false);

    /// <summary>A blurred copy of <see cref="fullMap"/>. This is the map that surfaces use.</summary>
    private readonly SoftSunMap softMap = new(gl, emptyArray, size);

    /// <summary>The areas in which <see cref="fullMap"/> differs from <see cref="stageMap"/>.</summary>
    private readonly MapAreas changedAreas = new();

    /// <summary>The areas of <see cref="fullMap"/> that were drawn in this frame.</summary>
    private readonly MapAreas drawnAreas = new();
    private Vector3 center = new(float.MaxValue);

    /// <summary>Half the width of the area that the map covers, in units.</summary>
    private float halfWidth;

    /// <summary>The horizontal distance towards the sun per unit of height, along x and z.</summary>
    private Vector2 slant;
    private int stageVersion = -1;
    private Matrix4x4 toMap;

    /// <summary>The width and height in texels.</summary>
    public int Size => size;

    /// <summary>A factor for the number of texels per unit.</summary>
    public int Detail => detail;

    /// <summary>Transforms from world space to the map's texture coordinates and depth, all from 0 to 1.</summary>
    public Matrix4x4 Lookup => toMap * Matrix4x4.CreateScale(0.5f) * Matrix4x4.CreateTranslation(0.5f, 0.5f, 0.5f);

    /// <summary>Draws the stage if its map is outdated, and then the moving objects.</summary>
    /// <param name="version">The version of the stage. It changes whenever the stage does.</param>
    public void Draw(CameraView view, GpuStage? stage, int version, CasterPainter movers)
    {
        var program = shaders.Get("caster");
        var sun = view.Block.Sun;
        var newSlant = new Vector2(sun.X, sun.Z) / MathF.Max(sun.Y, SceneLights.MinSunHeight);
        var (newCenter, reach) = ViewFocus.Find(view, stage, newSlant);
        var newHalfWidth = MathF.Max(size / (MaxTexelsPerUnit * detail) / 2, reach * (1 + MaxMovement));
        gl.Disable(EnableCap.ScissorTest);
        gl.Enable(EnableCap.DepthClamp);
        gl.Viewport(0, 0, (uint)size, (uint)size);
        program.Use();
        var hasMoved = (newCenter - center).Length() > halfWidth * MaxMovement;
        var hasNewSize = MathF.Abs(newHalfWidth - halfWidth) > halfWidth * 0.1f;
        if (hasMoved || hasNewSize || stageVersion != version || newSlant != slant)
        {
            slant = newSlant;
            stageVersion = version;
            center = newCenter;
            if (hasNewSize) halfWidth = newHalfWidth;
            toMap = FindProjection();
            DrawStage(program, stage);
        }

        drawnAreas.Clear();
        drawnAreas.Add(changedAreas);
        DrawMovers(program, view, movers);
        drawnAreas.Add(changedAreas);
        gl.Disable(EnableCap.DepthClamp);
        softMap.Update(shaders.Get("soften"), fullMap.Texture, drawnAreas);
    }

    /// <summary>Returns the matrix from world space to the map's clip space.</summary>
    private Matrix4x4 FindProjection()
    {
        // Rounding to whole texels of the soft map keeps shadow edges from jumping a little with each new map.
        var texel = 2 * halfWidth / SoftSunMap.SizeFor(size);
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
        changedAreas.Add(new MapArea(0, 0, size, size));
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
        for (var i = 0; i < movers.Count; i++) changedAreas.Add(ShadowArea(movers.BoundsOf(i)));
        if (changedAreas.Count == 0) return;

        gl.BindFramebuffer(FramebufferTarget.Framebuffer, fullMap.Framebuffer);
        program.Set("toMap", toMap);
        movers.Draw();
    }

    /// <summary>Returns the area of the map that a box covers.</summary>
    private MapArea ShadowArea(Bounds bounds)
    {
        var low = new Vector2(float.MaxValue);
        var high = new Vector2(float.MinValue);
        for (var corner = 0; corner < 8; corner++)
        {
            var inMap = Vector3.Transform(BoxPiece.CornerOf(bounds.Min, bounds.Max, corner), toMap);
            low = Vector2.Min(low, new Vector2(inMap.X, inMap.Y));
            high = Vector2.Max(high, new Vector2(inMap.X, inMap.Y));
        }

        return new MapArea(
            Math.Max(TexelAt(low.X) - AreaMargin, 0), Math.Max(TexelAt(low.Y) - AreaMargin, 0),
            Math.Min(TexelAt(high.X) + AreaMargin, size), Math.Min(TexelAt(high.Y) + AreaMargin, size));

        // Converts from clip space, in which the map goes from -1 to 1. Clamping prevents an overflow for objects far away.
        int TexelAt(float value) => (int)Math.Clamp((value * 0.5f + 0.5f) * size, -size, 2 * size);
    }

    public void Bind() => softMap.Bind();

    public void Dispose()
    {
        softMap.Dispose();
        foreach (var (texture, framebuffer) in ((uint, uint)[])[stageMap, fullMap])
        {
            gl.DeleteTexture(texture);
            gl.DeleteFramebuffer(framebuffer);
        }
    }
}
