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
    /// <summary>The vertices in each ring of the dome.</summary>
    private const int RingSize = 48;

    /// <summary>In pixels. Up to this radius, every other vertex of the outline is enough, and tiny triangles are expensive.</summary>
    private const float MaxRadiusOfSmallDome = 24;
    private const int MaxMarblesWithShadows = 4;

    /// <summary>For unused places in the shaders' list of marbles: a tiny marble so deep that its shadow falls on nothing.</summary>
    private static readonly Vector4 noMarble = new(0, -9999, 0, 0.01f);
    private static readonly string[] shaderNames = ["glass", "metal", "rubber", "plastic", "ghost", "football", "rainbow", "mirrors"];

    private readonly GL gl;
    private readonly ShaderLibrary shaders;
    private readonly uint array, vertices, indices;

    /// <summary>How many indices the dome has, and how many follow for the dome of small marbles.</summary>
    private readonly int indexCount, smallIndexCount;

    /// <summary>The marbles on the view's layers, nearest first, with the square of their distance.</summary>
    private readonly List<(MarbleRenderer Marble, float DistanceSquared)> seen = [];
    private LoadedScene? scene;

    /// <summary>The most shadows that a view has shown at once in this scene.</summary>
    private int maxShadows;

    public MarblePainter(GL gl, ShaderLibrary shaders)
    {
        this.gl = gl;
        this.shaders = shaders;
        var (dome, triangles) = MakeDome();
        indexCount = triangles.Count;
        AddSmallDome(triangles);
        smallIndexCount = triangles.Count - indexCount;
        array = gl.GenVertexArray();
        vertices = gl.GenBuffer();
        indices = gl.GenBuffer();
        gl.BindVertexArray(array);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, vertices);
        gl.BufferData<Vector2>(BufferTargetARB.ArrayBuffer, CollectionsMarshal.AsSpan(dome), BufferUsageARB.StaticDraw);
        gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, indices);
        gl.BufferData<int>(BufferTargetARB.ElementArrayBuffer, CollectionsMarshal.AsSpan(triangles), BufferUsageARB.StaticDraw);
        gl.EnableVertexAttribArray(0);
        unsafe
        {
            gl.VertexAttribPointer(0, 2, VertexAttribPointerType.Float, false, 2 * sizeof(float), (void*)0);
        }
    }

    /// <summary>The marbles whose shadows the view shows, nearest first.</summary>
    public List<(Vector3 Center, float Radius)> Shadows { get; } = [];

    /// <summary>
    /// The shader features that surfaces need for these shadows. They stay for the whole scene, even if marbles vanish, because switching
    /// to another shader would make the game hitch.
    /// </summary>
    public SurfaceFeatures Features => maxShadows switch
    {
        0 => SurfaceFeatures.None,
        1 => SurfaceFeatures.OneMarble,
        _ => SurfaceFeatures.FourMarbles,
    };

    /// <summary>
    /// Makes the dome that the shader turns to the camera to draw a marble: a middle and three rings around it. Each vertex is its distance
    /// from the middle, with the marble's outline at 1, and its angle.
    /// </summary>
    private static (List<Vector2> Vertices, List<int> Triangles) MakeDome()
    {
        List<Vector2> vertices = [Vector2.Zero];
        foreach (var distance in (float[])[0.45f, 0.8f, 1])
            for (var i = 0; i < RingSize; i++) vertices.Add(new Vector2(distance, MathF.Tau * i / RingSize));

        List<int> triangles = [];
        for (var i = 0; i < RingSize; i++)
        {
            var next = (i + 1) % RingSize;
            triangles.AddRange([0, StartOfRing(0) + i, StartOfRing(0) + next]);
            for (var ring = 0; ring < 2; ring++)
            {
                var (inner, outer) = (StartOfRing(ring), StartOfRing(ring + 1));
                triangles.AddRange([inner + i, outer + next, inner + next, inner + i, outer + i, outer + next]);
            }
        }

        return (vertices, triangles);
    }

    /// <summary>The first vertex of a ring. Vertex 0 is the middle.</summary>
    private static int StartOfRing(int ring) => 1 + ring * RingSize;

    /// <summary>
    /// Adds the dome for small marbles. It has one coarse ring between middle and outline, because dust that rises inside the marble would
    /// show through a mere cone.
    /// </summary>
    private static void AddSmallDome(List<int> triangles)
    {
        // The coarse ring has every fourth vertex of the innermost one, and the outline every second vertex.
        var (ring, outline) = (StartOfRing(0), StartOfRing(2));
        for (var i = 0; i < RingSize; i += 4)
        {
            var next = (i + 4) % RingSize;
            var between = outline + i + 2;
            triangles.AddRange([0, ring + i, ring + next, ring + i, between, ring + next]);
            triangles.AddRange([ring + i, outline + i, between, ring + next, between, outline + next]);
        }
    }

    /// <summary>Finds the marbles that a view shows, and passes those with shadows to its shaders.</summary>
    public void Collect(CameraView view)
    {
        seen.Clear();
        foreach (var marble in VisibleWorld.Marbles)
        {
            var isOnSeenLayer = (view.Mask & 1u << marble.SceneObject.Layer) != 0;
            if (isOnSeenLayer) seen.Add((marble, ((Vector3)marble.Transform.Position - view.Eye).LengthSquared()));
        }

        seen.Sort(static (a, b) => a.DistanceSquared.CompareTo(b.DistanceSquared));
        CollectShadows(ref view.Block);
        if (scene != SceneManager.Active) maxShadows = 0;
        scene = SceneManager.Active;
        maxShadows = Math.Max(maxShadows, Shadows.Count);
    }

    /// <summary>Passes the nearest marbles to the shaders of all surfaces, which draw the marbles' shadows.</summary>
    private void CollectShadows(ref ViewBlock block)
    {
        Shadows.Clear();
        for (var i = 0; i < MaxMarblesWithShadows; i++)
        {
            block.Marbles[i] = noMarble;
            block.MarbleLight[i] = default;
        }

        foreach (var (marble, _) in seen)
        {
            if (Shadows.Count == MaxMarblesWithShadows) break;
            if (marble.ShadowCasting == ShadowCastingMode.Off || IsFaded(marble)) continue;
            var bounds = marble.Bounds;
            var radius = MathF.Min(bounds.extents.x, bounds.extents.z);

            // A marble that has shrunk to nothing would still leave a spot, because shadows are blurred.
            if (radius < 0.001f) continue;
            block.Marbles[Shadows.Count] = new Vector4(bounds.center, radius);

            // Glass throws coloured light into its shadow.
            if (marble.Look == MarbleLook.Glass)
                block.MarbleLight[Shadows.Count] = new Vector4(CameraView.Squared(marble.Color) * 1.6f + new Vector3(0.12f), 0);
            Shadows.Add((bounds.center, radius));
        }
    }

    /// <param name="faded">Whether to draw the transparent marbles, which come after everything else, or the opaque ones.</param>
    /// <param name="hasVolume">Whether the level has a light volume, which tells how much sunlight reaches the marbles.</param>
    public void Draw(CameraView view, bool faded, bool hasVolume)
    {
        gl.BindVertexArray(array);

        // The farthest first.
        for (var i = seen.Count - 1; i >= 0; i--)
        {
            var marble = seen[i].Marble;
            if (faded != IsFaded(marble) || marble.ShadowCasting == ShadowCastingMode.ShadowsOnly) continue;
            if (view.Frustum.Shows(marble.Bounds)) Draw(view, marble, faded, hasVolume);
        }
    }

    /// <summary>Draws the marble as a disc in one colour, some pixels larger than the marble, for its outline.</summary>
    /// <param name="margin">By how many pixels the disc is larger.</param>
    public unsafe void DrawFlat(CameraView view, MarbleRenderer marble, float margin, Vector4 color)
    {
        var pixelSize = view.Block.Eye.W;
        var distance = view.Camera.Orthographic ? 1 : ((Vector3)marble.Transform.Position - view.Eye).Length();
        var radius = MathF.Max(marble.Bounds.extents.x, 1e-4f);
        var scale = 1 + margin * pixelSize * distance / radius;
        var toWorld = Matrix4x4.CreateScale(marble.Radius * scale) * marble.Transform.ToWorld;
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

    /// <summary>Draws one marble. Its shader computes the round surface from the dome.</summary>
    private unsafe void Draw(CameraView view, MarbleRenderer marble, bool faded, bool hasVolume)
    {
        var toWorld = Matrix4x4.CreateScale(marble.Radius) * marble.Transform.ToWorld;
        if (!Matrix4x4.Invert(toWorld, out var toLocal)) return;

        var program = shaders.Get("marble", FeaturesOf(marble.Look, faded, hasVolume));
        program.Use();
        program.Set("toWorld", toWorld);
        program.Set("toLocal", toLocal);
        program.Set("mainColor", CameraView.Squared(marble.Color));
        program.Set("secondColor", CameraView.Squared(marble.SecondColor));
        program.Set("floorColor", view.FloorColor);
        program.Set("pattern", new Vector4(marble.Band, marble.Twist, marble.Dots, marble.Color.a));

        var pixelSize = view.Block.Eye.W;
        var distance = view.Camera.Orthographic ? 1 : MathF.Max((toWorld.Translation - view.Eye).Length(), 0.01f);
        var radiusInPixels = marble.Bounds.extents.x / (distance * pixelSize);

        // The finest detail appears between 35 and 85 pixels. But cameras with the lowest quality take portraits of marbles, which show all
        // details at any size.
        var finestDetail = view.Camera.LowestQuality ? 1 : Math.Clamp(radiusInPixels / 50 - 0.7f, 0, 1);
        program.Set("detail", new Vector2(1 / MathF.Max(radiusInPixels, 0.01f), finestDetail));

        // In a mirrored object, the triangles face the other way.
        var isMirrored = toWorld.GetDeterminant() < 0;
        gl.FrontFace(isMirrored ? FrontFaceDirection.Ccw : FrontFaceDirection.CW);
        DrawCalls.Count++;
        var isSmall = radiusInPixels <= MaxRadiusOfSmallDome;
        var (first, count) = isSmall ? (indexCount, smallIndexCount) : (0, indexCount);
        gl.DrawElements(PrimitiveType.Triangles, (uint)count, DrawElementsType.UnsignedInt, (void*)(first * sizeof(int)));
        gl.FrontFace(FrontFaceDirection.CW);
    }

    /// <summary>Kept, so that no new texts are made in each frame.</summary>
    private readonly Dictionary<(MarbleLook, bool, bool), string> knownFeatures = [];

    /// <summary>The features of the marble shader that a marble needs.</summary>
    private string FeaturesOf(MarbleLook look, bool faded, bool hasVolume)
    {
        if (knownFeatures.TryGetValue((look, faded, hasVolume), out var cached)) return cached;
        var features = $"LOOK={shaderNames[(int)look]}";
        if (look == MarbleLook.Ghost) features += " GHOST";
        if (faded) features += " FADED";
        if (hasVolume) features += " VOLUME";
        knownFeatures[(look, faded, hasVolume)] = features;
        return features;
    }

    public void Dispose()
    {
        gl.DeleteVertexArray(array);
        gl.DeleteBuffer(vertices);
        gl.DeleteBuffer(indices);
    }
}
