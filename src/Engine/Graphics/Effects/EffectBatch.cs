using System.Runtime.InteropServices;
using Rollendra.Engine.Maths;
using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;
using Vector4 = System.Numerics.Vector4;

namespace Rollendra.Engine.Graphics;

/// <summary>The shape that the shader draws into a rectangle. The values must match "effect.frag".</summary>
internal enum EffectShape { Flat = 0, SoftDisc = 1, Light = 2, Streak = 3, Shadow = 4, Disc = 5, RoundShadow = 6 }

[StructLayout(LayoutKind.Sequential, Pack = 1)]
internal struct EffectVertex
{
    public const int Size = 40;
    public Vector3 Position;
    public Vector2 Corner;
    public Vector4 Color;
    public float Shape;
}

/// <summary>Collects the rectangles of all particles, trails and lines in a view, to draw them together.</summary>
internal sealed class EffectBatch
{
    /// <summary>The vertices of all rectangles, drawn with normal blending.</summary>
    public List<EffectVertex> Vertices { get; } = [];

    /// <summary>
    /// A copy of all glowing rectangles, drawn on top with additive blending. Normal blending is needed too, because added light is
    /// invisible on bright floors.
    /// </summary>
    public List<EffectVertex> GlowVertices { get; } = [];

    /// <summary>Runs of vertices in <see cref="Vertices"/> with the same texture.</summary>
    public List<(Texture? Texture, int Start)> Runs { get; } = [];
    public Vector3 Eye { get; private set; }
    public Vector3 Right { get; private set; }
    public Vector3 Up { get; private set; }
    public Vector3 Forward { get; private set; }
    private bool isOrthographic;

    public void Begin(CameraView view)
    {
        Vertices.Clear();
        GlowVertices.Clear();
        Runs.Clear();
        (Eye, Forward) = (view.Eye, view.Forward);
        Right = view.Camera.Transform.Right;
        Up = view.Camera.Transform.Up;
        isOrthographic = view.Camera.Orthographic;
    }

    /// <summary>Returns the distance from the camera. It is infinite if the camera is orthographic.</summary>
    public float DistanceOf(Vector3 position) => isOrthographic ? float.PositiveInfinity : Vector3.Dot(position - Eye, Forward);

    /// <summary>Sets the texture of the rectangles added next. If null, the shader draws their <see cref="EffectShape"/>.</summary>
    public void UseTexture(Texture? texture)
    {
        var current = Runs.Count > 0 ? Runs[^1].Texture : null;
        if (!ReferenceEquals(current, texture)) Runs.Add((texture, Vertices.Count));
    }

    /// <summary>
    /// Adds a square that faces the camera. It is moved towards the camera by its radius, so that it doesn't intersect the floor.
    /// </summary>
    /// <param name="angle">The rotation about the centre, in radians.</param>
    public void AddDisc(Vector3 center, float radius, float angle, Color color, EffectShape shape, float glow = 0)
    {
        var (sine, cosine) = MathF.SinCos(angle);
        var right = (Right * cosine + Up * sine) * radius;
        var up = (Up * cosine - Right * sine) * radius;
        var middle = center - Forward * radius;
        Add(middle - right - up, middle + right - up, middle + right + up, middle - right + up, color, shape, glow);
    }

    /// <summary>Adds a narrow rectangle from one point to another. It is rotated towards the camera as far as possible.</summary>
    public void AddStreak(Vector3 from, Vector3 to, float width, Color color, EffectShape shape, float glow = 0)
    {
        var towardsMiddle = (from + to) / 2 - Eye;
        var side = Vector3.Cross(to - from, towardsMiddle);
        var length = side.Length();

        // Seen from its end, the streak is invisible.
        if (length < 1e-9f) return;
        side *= width / 2 / length;
        Add(from - side, from + side, to + side, to - side, color, shape, glow);
    }

    public void Add(Vector3 a, Vector3 b, Vector3 c, Vector3 d, Color color, EffectShape shape, float glow = 0) =>
        Add(a, b, c, d, color, color, shape, glow);

    /// <summary>Adds a rectangle. The corners are given in order around it: a and b get the first colour, c and d the last one.</summary>
    public void Add(Vector3 a, Vector3 b, Vector3 c, Vector3 d, Color first, Color last, EffectShape shape, float glow = 0)
    {
        if (first.a <= 0 && last.a <= 0) return;
        Add(Vertices, a, b, c, d, ToVector(first), ToVector(last), shape);
        if (glow > 0) Add(GlowVertices, a, b, c, d, ToVector(first * glow), ToVector(last * glow), shape);
    }

    private static void Add(List<EffectVertex> list, Vector3 a, Vector3 b, Vector3 c, Vector3 d, Vector4 first, Vector4 last,
        EffectShape shape)
    {
        var vertexA = new EffectVertex { Position = a, Corner = new Vector2(0, 0), Color = first, Shape = (int)shape };
        var vertexB = new EffectVertex { Position = b, Corner = new Vector2(1, 0), Color = first, Shape = (int)shape };
        var vertexC = new EffectVertex { Position = c, Corner = new Vector2(1, 1), Color = last, Shape = (int)shape };
        var vertexD = new EffectVertex { Position = d, Corner = new Vector2(0, 1), Color = last, Shape = (int)shape };

        // Two triangles.
        list.Add(vertexA);
        list.Add(vertexB);
        list.Add(vertexC);
        list.Add(vertexA);
        list.Add(vertexC);
        list.Add(vertexD);
    }

    private static Vector4 ToVector(Color color) => new(color.r, color.g, color.b, color.a);
}
