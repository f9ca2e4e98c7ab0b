using System.Runtime.InteropServices;
using Rollendra.Engine.Scene;
using Silk.NET.OpenGL;
using Matrix4x4 = System.Numerics.Matrix4x4;
using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;
using Vector4 = System.Numerics.Vector4;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws marbles. The nearest ones also cast shadows, which are computed by the shaders of all surfaces.</summary>
internal sealed class MarblePainter : IDisposable
{
    /// <summary>The number of vertices in each ring of the dome; see <see cref="MakeDome"/>.</summary>
    private const int RingSize = 48;

    /// <summary>In pixels. Marbles up to this radius use a dome with fewer triangles, because tiny triangles are expensive.</summary>
    private const float MaxRadiusOfSmallDome = 24;
    private const int MaxMarblesWithShadows = 4;

    /// <summary>Fills unused elements in the shaders' array of marbles: a tiny marble too far down to darken anything.</summary>
    private static readonly Vector4 noMarble = new(0, -9999, 0, 0.01f);
    private static readonly string[] shaderNames = ["glass", "metal", "rubber", "plastic", "ghost", "football", "rainbow", "mirrors"];

    private readonly GL gl;
    private readonly ShaderLibrary shaders;
    private readonly uint array, vertices, indices;

    /// <summary>The number of indices of the dome, and of the smaller dome that follows it in the same buffer.</summary>
    private readonly int indexCount, smallIndexCount;

    /// <summary>The marbles on the view's layers, nearest first.</summary>
    private readonly List<(MarbleRenderer Marble, float DistanceSquared)> seen = [];
    private LoadedScene? scene;

    /// <summary>The highest number of marble shadows that any view of this scene has had so far.</summary>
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

    /// <summary>The marbles with shadows in the current view, nearest first.</summary>
    public List<(Vector3 Center, float Radius)> Shadows { get; } = [];

    /// <summary>
    /// The shader features for surfaces with marble shadows. Even if marbles vanish, the features stay until the scene ends, because
    /// switching to another shader would cause a hitch.
    /// </summary>
    public SurfaceFeatures Features => maxShadows switch
    {
        0 => SurfaceFeatures.None,
        1 => SurfaceFeatures.OneMarble,
        _ => SurfaceFeatures.FourMarbles,
    };

    /// <summary>
    /// Creates the mesh for marbles. It is the visible half of a sphere, a dome that the vertex shader turns towards the camera, with three
    /// rings around a central vertex. Vertices are polar coordinates: distance from the centre (1 is the marble's outline) and angle.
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

    /// <summary>Returns the first vertex of a ring. Vertex 0 is the centre of the dome.</summary>
    private static int StartOfRing(int ring) => 1 + ring * RingSize;

    /// <summary>
    /// Adds the triangles of the dome for small marbles, which has only one ring and the outline. Without the ring, it would be a cone deep
    /// inside the marble, and wouldn't hide dust particles between the cone and the marble's real surface.
    /// </summary>
    private static void AddSmallDome(List<int> triangles)
    {
        // Uses every fourth vertex of the innermost ring, and every second vertex of the outline.
        var (ring, outline) = (StartOfRing(0), StartOfRing(2));
        for (var i = 0; i < RingSize; i += 4)
        {
            var next = (i + 4) % RingSize;
            var (inner, nextInner) = (ring + i, ring + next);
            var (outer, middleOuter, nextOuter) = (outline + i, outline + i + 2, outline + next);

            // One triangle at the centre, and three between the ring and the outline.
            triangles.AddRange([0, inner, nextInner]);
            triangles.AddRange([inner, middleOuter, nextInner]);
            triangles.AddRange([inner, outer, middleOuter]);
            triangles.AddRange([nextInner, middleOuter, nextOuter]);
        }
    }

    /// <summary>Finds the marbles that a view shows, and passes the nearest ones to the shaders for their shadows.</summary>
    public void Collect(CameraView view)
    {
        seen.Clear();
        foreach (var marble in VisibleWorld.Marbles)
        {
            var isOnSeenLayer = (view.Mask & 1u << marble.SceneObject.Layer) != 0;
            if (isOnSeenLayer) seen.Add((marble, ((Vector3)marble.Transform.Position - view.Eye).LengthSquared()));
        }

        seen.Sort(static (a, b) => a.DistanceSquared.CompareTo(b.DistanceSquared));
        CollectShadows(ref view.Block, view.Sunlight);

        // The shader features never decrease within a scene; see Features.
        if (scene != SceneManager.Active) maxShadows = 0;
        scene = SceneManager.Active;
        maxShadows = Math.Max(maxShadows, Shadows.Count);
    }

    /// <summary>Writes the shader values for the shadows of the nearest marbles.</summary>
    private void CollectShadows(ref ViewBlock block, Vector3 sunlight)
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
            if (marble.ShadowCasting == ShadowCastingMode.Off || IsTransparent(marble)) continue;
            var bounds = marble.Bounds;
            var radius = MathF.Min(bounds.extents.x, bounds.extents.z);

            // Skip marbles that have shrunk to nothing. Their shadow would still be a spot, because of its soft edge.
            if (radius < 0.001f) continue;
            block.Marbles[Shadows.Count] = new Vector4(bounds.center, radius);

            // Sunlight in the marble's colour falls through glass into the shadow. Its brightness was chosen by eye.
            if (marble.Look == MarbleLook.Glass)
            {
                var tint = CameraView.ToLinear(marble.Color) * 1.6f + new Vector3(0.12f);
                block.MarbleLight[Shadows.Count] = new Vector4(tint * sunlight, 0);
            }

            Shadows.Add((bounds.center, radius));
        }
    }

    /// <summary>Draws either all transparent marbles or all others.</summary>
    /// <param name="hasLightVolume">Whether the level has a light volume. It contains how much sunlight reaches the marbles.</param>
    public void Draw(CameraView view, bool transparent, bool hasLightVolume)
    {
        gl.BindVertexArray(array);

        // Back to front.
        for (var i = seen.Count - 1; i >= 0; i--)
        {
            var marble = seen[i].Marble;
            if (transparent != IsTransparent(marble) || marble.ShadowCasting == ShadowCastingMode.ShadowsOnly) continue;
            if (view.Frustum.Shows(marble.Bounds)) Draw(view, marble, transparent, hasLightVolume);
        }
    }

    /// <summary>Draws the marble as a disc in a single colour, for outlines.</summary>
    /// <param name="margin">How much larger the disc's radius is than the marble's, in pixels.</param>
    public unsafe void DrawFlat(CameraView view, MarbleRenderer marble, float margin, Vector4 color)
    {
        var distance = view.Camera.Orthographic ? 1 : ((Vector3)marble.Transform.Position - view.Eye).Length();
        var radiusInWorld = MathF.Max(marble.Bounds.extents.x, 1e-4f);
        var scale = 1 + margin * view.Block.PixelSize * distance / radiusInWorld;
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

    private static bool IsTransparent(MarbleRenderer marble) => marble.Look == MarbleLook.Ghost || marble.Color.a < 1;

    /// <summary>Draws one marble. Its mesh is the dome from <see cref="MakeDome"/>, and the shader computes the exact sphere.</summary>
    private unsafe void Draw(CameraView view, MarbleRenderer marble, bool transparent, bool hasLightVolume)
    {
        var toWorld = Matrix4x4.CreateScale(marble.Radius) * marble.Transform.ToWorld;
        if (!Matrix4x4.Invert(toWorld, out var toLocal)) return;

        var program = shaders.Get("marble", FeaturesOf(marble.Look, transparent, hasLightVolume));
        program.Use();
        program.Set("toWorld", toWorld);
        program.Set("toLocal", toLocal);
        program.Set("mainColor", CameraView.ToLinear(marble.Color));
        program.Set("secondColor", CameraView.ToLinear(marble.SecondColor));
        program.Set("floorColor", view.FloorColor);
        program.Set("pattern", new Vector4(marble.Band, marble.Twist, marble.Dots, marble.Color.a));

        var distance = view.Camera.Orthographic ? 1 : MathF.Max((toWorld.Translation - view.Eye).Length(), 0.01f);
        var radiusInPixels = marble.Bounds.extents.x / (distance * view.Block.PixelSize);

        // Fine details fade in while the marble's radius grows from 35 pixels (0.7 * 50) to 85 (1.7 * 50). Cameras with LowestQuality
        // always show them, because they draw small portraits of marbles.
        var finestDetail = view.Camera.LowestQuality ? 1 : Math.Clamp(radiusInPixels / 50 - 0.7f, 0, 1);
        program.Set("detail", new Vector2(1 / MathF.Max(radiusInPixels, 0.01f), finestDetail));

        // In a mirrored object, triangles have the opposite winding order.
        var isMirrored = toWorld.GetDeterminant() < 0;
        gl.FrontFace(isMirrored ? FrontFaceDirection.Ccw : FrontFaceDirection.CW);
        DrawCalls.Count++;

        // The indices of the small dome follow those of the normal one.
        var isSmall = radiusInPixels <= MaxRadiusOfSmallDome;
        var (first, count) = isSmall ? (indexCount, smallIndexCount) : (0, indexCount);
        gl.DrawElements(PrimitiveType.Triangles, (uint)count, DrawElementsType.UnsignedInt, (void*)(first * sizeof(int)));
        gl.FrontFace(FrontFaceDirection.CW);
    }

    /// <summary>Caches the strings of <see cref="FeaturesOf"/>, so that drawing doesn't allocate memory.</summary>
    private readonly Dictionary<(MarbleLook, bool, bool), string> knownFeatures = [];

    /// <summary>Returns the features of the marble shader for a marble.</summary>
    private string FeaturesOf(MarbleLook look, bool transparent, bool hasLightVolume)
    {
        if (knownFeatures.TryGetValue((look, transparent, hasLightVolume), out var cached)) return cached;
        var features = $"LOOK={shaderNames[(int)look]}";
        if (look == MarbleLook.Ghost) features += " GHOST";
        if (transparent) features += " FADED";
        if (hasLightVolume) features += " VOLUME";
        knownFeatures[(look, transparent, hasLightVolume)] = features;
        return features;
    }

    public void Dispose()
    {
        gl.DeleteVertexArray(array);
        gl.DeleteBuffer(vertices);
        gl.DeleteBuffer(indices);
    }
}
