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
    private const float Tolerance = 5;
    private const int MostAreas = 16;

    /// <summary>Copying up to this many unneeded texels costs less than making another copy.</summary>
    private const int WorthSkipping = 128 * 128;

    private readonly (uint Texture, uint Framebuffer) resting = DepthMap.Make(gl, TextureUnits.SunMap, size);
    private readonly (uint Texture, uint Framebuffer) live = DepthMap.Make(gl, TextureUnits.SunMap, size);
    private readonly List<Area> moved = [];
    private Vector3 center = new(float.MaxValue);
    private float half;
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

    public float Texel => 1f / size;

    /// <summary>From the world to the texture, depth included.</summary>
    public Matrix4x4 Lookup => toMap * Matrix4x4.CreateScale(0.5f) * Matrix4x4.CreateTranslation(0.5f, 0.5f, 0.5f);

    /// <param name="focus">The middle of what the view shows, and how far around it the view reaches.</param>
    public void Draw(
        ShaderProgram program, CameraView view, (Vector3 Middle, float Reach) focus, GpuStage? stage, int version, CasterPainter movers)
    {
        var sun = view.Block.Sun;
        var newSlant = new Vector2(sun.X, sun.Z) / MathF.Max(sun.Y, 0.25f);
        var newHalf = MathF.Max(size / TexelsPerUnit / 2, focus.Reach);
        gl.Disable(EnableCap.ScissorTest);
        gl.Enable(EnableCap.DepthClamp);
        gl.Viewport(0, 0, (uint)size, (uint)size);
        program.Use();
        var hasMoved = (focus.Middle - center).Length() > Tolerance * half / 24 || MathF.Abs(newHalf - half) > half * 0.1f;
        if (hasMoved || stageVersion != version || newSlant != slant)
        {
            slant = newSlant;
            half = newHalf;
            stageVersion = version;
            center = focus.Middle;
            toMap = Shear();
            DrawResting(program, stage);
        }

        DrawMovers(program, view, movers);
        gl.Disable(EnableCap.DepthClamp);
    }

    private Matrix4x4 Shear()
    {
        // Always on the same grid of texels, or shadow edges would jump a little with each new map.
        var texel = 2 * half / size;
        var middle = new Vector2(center.X - slant.X * center.Y, center.Z - slant.Y * center.Y) / texel;
        middle = new Vector2(MathF.Round(middle.X), MathF.Round(middle.Y)) * texel;
        return new Matrix4x4(
            1 / half, 0, 0, 0,
            -slant.X / half, -slant.Y / half, -1 / DepthRange, 0,
            0, 1 / half, 0, 0,
            -middle.X / half, -middle.Y / half, center.Y / DepthRange, 1);
    }

    private void DrawResting(ShaderProgram program, GpuStage? stage)
    {
        gl.BindFramebuffer(FramebufferTarget.Framebuffer, resting.Framebuffer);
        gl.Clear(ClearBufferMask.DepthBufferBit);
        moved.Clear();
        moved.Add(new Area(0, 0, size, size));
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
        foreach (var (left, bottom, right, top) in moved)
        {
            gl.BlitFramebuffer(left, bottom, right, top, left, bottom, right, top,
                ClearBufferMask.DepthBufferBit, BlitFramebufferFilter.Nearest);
        }

        movers.Collect(view.Mask, new Frustum(toMap));
        if (!view.Camera.NeverCull) movers.KeepSeen(view.Frustum, new Vector3(slant.X, 1, slant.Y) * -DepthRange);
        moved.Clear();
        for (var i = 0; i < movers.Count; i++) NoteMoved(Place(movers.BoundsOf(i)));
        if (moved.Count == 0) return;

        gl.BindFramebuffer(FramebufferTarget.Framebuffer, live.Framebuffer);
        program.Set("toMap", toMap);
        movers.Draw();
    }

    /// <summary>Things far apart get an area each, or two cogs in opposite corners would have the whole map copied.</summary>
    private void NoteMoved(Area area)
    {
        if (area.IsEmpty) return;
        for (var i = 0; i < moved.Count; i++)
        {
            var both = moved[i].With(area);
            if (both.Texels > moved[i].Texels + area.Texels + WorthSkipping && moved.Count < MostAreas) continue;
            moved[i] = both;
            return;
        }

        moved.Add(area);
    }

    /// <summary>The texels that the shadow of a box can cover.</summary>
    private Area Place(Bounds bounds)
    {
        var low = new Vector2(float.MaxValue);
        var high = new Vector2(float.MinValue);
        var (min, max) = (bounds.Min, bounds.Max);
        for (var corner = 0; corner < 8; corner++)
        {
            var point = new Vector3(
                (corner & 1) == 0 ? min.x : max.x, (corner & 2) == 0 ? min.y : max.y, (corner & 4) == 0 ? min.z : max.z);
            var place = Vector3.Transform(point, toMap);
            low = Vector2.Min(low, new Vector2(place.X, place.Y));
            high = Vector2.Max(high, new Vector2(place.X, place.Y));
        }

        return new Area(
            Math.Max(Texels(low.X) - 2, 0), Math.Max(Texels(low.Y) - 2, 0),
            Math.Min(Texels(high.X) + 2, size), Math.Min(Texels(high.Y) + 2, size));

        int Texels(float value) => (int)Math.Clamp((value * 0.5f + 0.5f) * size, -size, 2 * size);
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
