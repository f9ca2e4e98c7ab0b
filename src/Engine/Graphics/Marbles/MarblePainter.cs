using System.Runtime.InteropServices;
using Rollendra.Engine.Scene;
using Silk.NET.OpenGL;
using Matrix4x4 = System.Numerics.Matrix4x4;
using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;
using Vector4 = System.Numerics.Vector4;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws marbles, and passes the nearest ones to the shaders that draw their shadows.</summary>
internal sealed class MarblePainter : IDisposable
{
    private const int Around = 48;

    /// <summary>In pixels. Up to this radius, every other vertex of the outline is enough, and tiny triangles are expensive.</summary>
    private const float Small = 24;
    private const int MostWithShadows = 4;
    private static readonly string[] shaderNames = ["glass", "metal", "rubber", "plastic", "ghost", "football", "rainbow", "mirrors"];

    private readonly GL gl;
    private readonly ShaderLibrary shaders;
    private readonly uint array, corners, indices;
    private readonly int indexCount, smallIndexCount;
    private readonly List<(MarbleRenderer Marble, float Distance)> seen = [];
    private LoadedScene? scene;
    private int mostShadows;

    public MarblePainter(GL gl, ShaderLibrary shaders)
    {
        this.gl = gl;
        this.shaders = shaders;
        var (dome, triangles) = MakeDome();
        indexCount = triangles.Count;
        AddSmallDome(triangles);
        smallIndexCount = triangles.Count - indexCount;
        array = gl.GenVertexArray();
        corners = gl.GenBuffer();
        indices = gl.GenBuffer();
        gl.BindVertexArray(array);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, corners);
        gl.BufferData<Vector2>(BufferTargetARB.ArrayBuffer, CollectionsMarshal.AsSpan(dome), BufferUsageARB.StaticDraw);
        gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, indices);
        gl.BufferData<int>(BufferTargetARB.ElementArrayBuffer, CollectionsMarshal.AsSpan(triangles), BufferUsageARB.StaticDraw);
        gl.EnableVertexAttribArray(0);
        unsafe
        {
            gl.VertexAttribPointer(0, 2, VertexAttribPointerType.Float, false, 8, (void*)0);
        }
    }

    /// <summary>The marbles whose shadows the view shows, nearest first.</summary>
    public List<(Vector3 Center, float Radius)> Shadows { get; } = [];

    /// <summary>
    /// The shader features that surfaces need for these shadows. They stay for the whole scene, even if marbles vanish, because switching
    /// to another shader would make the game hitch.
    /// </summary>
    public SurfaceFeatures Features => mostShadows switch
    {
        0 => SurfaceFeatures.None,
        1 => SurfaceFeatures.OneMarble,
        _ => SurfaceFeatures.FourMarbles,
    };

    private static (List<Vector2>, List<int>) MakeDome()
    {
        List<Vector2> dome = [Vector2.Zero];
        List<int> triangles = [];
        foreach (var ring in (float[])[0.45f, 0.8f, 1])
            for (var i = 0; i < Around; i++) dome.Add(new Vector2(ring, MathF.Tau * i / Around));
        for (var i = 0; i < Around; i++)
        {
            var next = (i + 1) % Around;
            triangles.AddRange([0, 1 + i, 1 + next]);
            for (var ring = 0; ring < 2; ring++)
            {
                var (inner, outer) = (1 + ring * Around, 1 + (ring + 1) * Around);
                triangles.AddRange([inner + i, outer + next, inner + next, inner + i, outer + i, outer + next]);
            }
        }

        return (dome, triangles);
    }

    /// <summary>
    /// Adds the dome for small marbles. It has one coarse ring between middle and outline, because dust that rises inside the marble would
    /// show through a mere cone.
    /// </summary>
    private static void AddSmallDome(List<int> triangles)
    {
        const int outline = 1 + 2 * Around;
        for (var i = 0; i < Around; i += 4)
        {
            var next = (i + 4) % Around;
            var between = outline + i + 2;
            triangles.AddRange([0, 1 + i, 1 + next, 1 + i, between, 1 + next]);
            triangles.AddRange([1 + i, outline + i, between, 1 + next, between, outline + next]);
        }
    }

    public void Collect(CameraView view)
    {
        seen.Clear();
        Shadows.Clear();
        foreach (var marble in VisibleWorld.Marbles)
            if ((view.Mask & 1u << marble.SceneObject.Layer) != 0)
                seen.Add((marble, ((Vector3)marble.Transform.Position - view.Eye).LengthSquared()));
        seen.Sort(static (a, b) => a.Distance.CompareTo(b.Distance));

        ref var block = ref view.Block;
        for (var i = 0; i < MostWithShadows; i++)
        {
            block.Marbles[i] = new Vector4(0, -9999, 0, 0.01f);
            block.MarbleLight[i] = default;
        }

        foreach (var (marble, _) in seen)
        {
            if (Shadows.Count == MostWithShadows || marble.ShadowCasting == ShadowCastingMode.Off || IsFaded(marble)) continue;
            var bounds = marble.Bounds;
            var radius = MathF.Min(bounds.extents.x, bounds.extents.z);

            // A marble that has shrunk to nothing would still leave a spot, because shadows are blurred.
            if (radius < 0.001f) continue;
            block.Marbles[Shadows.Count] = new Vector4(bounds.center, radius);
            if (marble.Look == MarbleLook.Glass)
                block.MarbleLight[Shadows.Count] = new Vector4(CameraView.Squared(marble.Color) * 1.6f + new Vector3(0.12f), 0);
            Shadows.Add((bounds.center, radius));
        }

        mostShadows = Math.Max(Shadows.Count, scene == SceneManager.Active ? mostShadows : 0);
        scene = SceneManager.Active;
    }

    /// <param name="faded">Whether to draw the transparent marbles, which come after everything else, or the opaque ones.</param>
    public void Draw(CameraView view, bool faded, bool hasVolume)
    {
        gl.BindVertexArray(array);
        for (var i = seen.Count - 1; i >= 0; i--)
        {
            var marble = seen[i].Marble;
            if (faded != IsFaded(marble) || marble.ShadowCasting == ShadowCastingMode.ShadowsOnly || !view.Frustum.Shows(marble.Bounds))
                continue;
            Draw(view, marble, faded, hasVolume);
        }
    }

    /// <summary>Draws the marble as a disc in one colour, some pixels larger than the marble, for its outline.</summary>
    public unsafe void DrawFlat(CameraView view, MarbleRenderer marble, float margin, Vector4 color)
    {
        var distance = view.Camera.Orthographic ? 1 : ((Vector3)marble.Transform.Position - view.Eye).Length();
        var radius = MathF.Max(marble.Bounds.extents.x, 1e-4f);
        var larger = 1 + margin * view.Block.Eye.W * distance / radius;
        var toWorld = Matrix4x4.CreateScale(marble.Radius * larger) * marble.Transform.ToWorld;
        if (!Matrix4x4.Invert(toWorld, out var toLocal)) return;

        var program = shaders.Get("disc");
        program.Use();
        program.Set("toWorld", toWorld);
        program.Set("toLocal", toLocal);
        program.Set("flatColor", color);
        gl.BindVertexArray(array);
        DrawCalls.Count++;
        gl.DrawElements(PrimitiveType.Triangles, (uint)indexCount, DrawElementsType.UnsignedInt, null);
    }

    private static bool IsFaded(MarbleRenderer marble) => marble.Look == MarbleLook.Ghost || marble.Color.a < 1;

    private unsafe void Draw(CameraView view, MarbleRenderer marble, bool faded, bool hasVolume)
    {
        var toWorld = Matrix4x4.CreateScale(marble.Radius) * marble.Transform.ToWorld;
        if (!Matrix4x4.Invert(toWorld, out var toLocal)) return;

        var program = shaders.Get("marble", Defines(marble.Look, faded, hasVolume));
        program.Use();
        program.Set("toWorld", toWorld);
        program.Set("toLocal", toLocal);
        program.Set("mainColor", CameraView.Squared(marble.Color));
        program.Set("secondColor", CameraView.Squared(marble.SecondColor));
        program.Set("floorColor", view.FloorColor);
        program.Set("pattern", new Vector4(marble.Band, marble.Twist, marble.Dots, marble.Color.a));

        var distance = view.Camera.Orthographic ? 1 : MathF.Max((toWorld.Translation - view.Eye).Length(), 0.01f);
        var pixels = marble.Bounds.extents.x / (distance * view.Block.Eye.W);

        // A camera that is Quick draws portraits of marbles: they keep their finest detail, however small they are.
        var finest = view.Camera.Quick ? 1 : Math.Clamp(pixels / 50 - 0.7f, 0, 1);
        program.Set("detail", new Vector2(1 / MathF.Max(pixels, 0.01f), finest));
        gl.FrontFace(toWorld.GetDeterminant() < 0 ? FrontFaceDirection.Ccw : FrontFaceDirection.CW);
        DrawCalls.Count++;
        var (first, count) = pixels <= Small ? (indexCount, smallIndexCount) : (0, indexCount);
        gl.DrawElements(PrimitiveType.Triangles, (uint)count, DrawElementsType.UnsignedInt, (void*)(first * sizeof(int)));
        gl.FrontFace(FrontFaceDirection.CW);
    }

    private readonly Dictionary<(MarbleLook, bool, bool), string> features = [];

    private string Defines(MarbleLook look, bool faded, bool hasVolume)
    {
        if (features.TryGetValue((look, faded, hasVolume), out var known)) return known;
        var name = shaderNames[(int)look];
        return features[(look, faded, hasVolume)] =
            $"LOOK={name}{(look == MarbleLook.Ghost ? " GHOST" : "")}{(faded ? " FADED" : "")}{(hasVolume ? " VOLUME" : "")}";
    }

    public void Dispose()
    {
        gl.DeleteVertexArray(array);
        gl.DeleteBuffer(corners);
        gl.DeleteBuffer(indices);
    }
}
