using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws a ribbon along the recent path of its object.</summary>
public sealed class TrailRenderer : EffectRenderer
{
    /// <summary>The minimum distance between two points of the trail.</summary>
    private const float MinStep = 0.05f;

    /// <summary>If the cosine of the angle between two segments is lower than this, the object has turned back.</summary>
    private const float TurnedBack = -0.9f;

    /// <summary>The lifetime of each point, in seconds.</summary>
    public float Time = 0.5f;
    public float StartWidth = 0.5f;
    public float EndWidth;
    public Color StartColor = Color.White;
    public Color EndColor = Color.White.WithAlpha(0);

    /// <summary>The colours of parallel stripes, as in a rainbow. If empty, the trail is a single ribbon.</summary>
    public Color[] Stripes = [];
    public float Glow;

    /// <summary>
    /// The object on which the trail lies flat, and with which it moves. If null, the trail stays where it is and faces the camera.
    /// </summary>
    public Transform? Ground;

    /// <summary>How far the trail lies above its object, in the local space of <see cref="Ground"/>. Ignored if there is none.</summary>
    public float Lift;

    /// <summary>The recent path, oldest point first. Positions are in the local space of <see cref="Ground"/>, if there is one.</summary>
    private readonly List<(Vector3 Position, double CreatedAt)> points = [];

    public void Clear() => points.Clear();

    protected override void OnEnable()
    {
        base.OnEnable();
        points.Clear();
    }

    protected override void AfterUpdate()
    {
        var lifetime = Time;
        var expired = 0;
        while (expired < points.Count && Clock.Time - points[expired].CreatedAt > lifetime) expired++;
        points.RemoveRange(0, expired);

        var here = Tip;
        if (points.Count > 0 && Vector3.Distance(ToWorld(points[^1].Position), here) <= MinStep) return;

        // In the local space of the ground, the point moves along with it.
        points.Add((Ground?.InverseTransformPoint(here) ?? here, Clock.Time));
    }

    /// <summary>The newest end of the trail.</summary>
    private Vector3 Tip => Transform.Position + (Ground?.TransformVector(Vector3.Up * Lift) ?? Vector3.Zero);

    private Vector3 ToWorld(Vector3 point) => Ground?.TransformPoint(point) ?? point;

    public override Bounds Bounds
    {
        get
        {
            var bounds = new Bounds(Transform.Position, Vector3.Zero);
            foreach (var (position, _) in points) bounds.Encapsulate(ToWorld(position));
            bounds.extents += Vector3.One * MathF.Max(StartWidth, EndWidth);
            return bounds;
        }
    }

    internal override void Write(EffectBatch batch)
    {
        if (points.Count == 0) return;

        // The edges of all stripes at both ends of a segment, from left to right.
        var edgeCount = Math.Max(Stripes.Length, 1) + 1;
        Span<Vector3> olderEdges = stackalloc Vector3[edgeCount], newerEdges = stackalloc Vector3[edgeCount];

        // Goes from the oldest point to the object. Where the trail crosses itself, newer parts cover older ones.
        var older = ToWorld(points[0].Position);
        var olderAge = AgeOf(0);
        var olderSide = Vector3.Zero;
        for (var i = 1; i <= points.Count; i++)
        {
            var isLastSegment = i == points.Count;
            var newer = isLastSegment ? Tip : ToWorld(points[i].Position);
            var newerAge = isLastSegment ? 0 : AgeOf(i);
            var normal = Ground?.Up ?? (Vector3)batch.Eye - older;
            var side = Vector3.Cross(normal, newer - older).Normalized;

            // Skip segments without length, or seen exactly from their end.
            if (side.LengthSquared == 0) continue;

            // Where the object has turned back, the trail is interrupted. Otherwise, it would be twisted there.
            var isFirstSegment = olderSide.LengthSquared == 0;
            if (isFirstSegment || Vector3.Dot(olderSide, side) < TurnedBack) SetEdges(olderEdges, older, side * WidthAt(olderAge));
            SetEdges(newerEdges, newer, side * WidthAt(newerAge));
            WriteSegment(batch, olderEdges, newerEdges, olderAge, newerAge);

            newerEdges.CopyTo(olderEdges);
            (older, olderAge, olderSide) = (newer, newerAge, side);
        }
    }

    private static void SetEdges(Span<Vector3> edges, Vector3 center, Vector3 width)
    {
        for (var i = 0; i < edges.Length; i++) edges[i] = center + width * (i / (edges.Length - 1f) - 0.5f);
    }

    private void WriteSegment(EffectBatch batch, Span<Vector3> older, Span<Vector3> newer, float olderAge, float newerAge)
    {
        var olderColor = Color.Lerp(StartColor, EndColor, olderAge);
        var newerColor = Color.Lerp(StartColor, EndColor, newerAge);
        for (var i = 0; i + 1 < older.Length; i++)
        {
            var stripe = Stripes.Length > 0 ? Stripes[i] : Color.White;
            batch.Add(newer[i], newer[i + 1], older[i + 1], older[i], stripe * newerColor, stripe * olderColor, EffectShape.Flat, Glow);
        }
    }

    /// <summary>Returns the age of a point as a fraction of the lifetime.</summary>
    private float AgeOf(int point) => Math.Clamp((float)(Clock.Time - points[point].CreatedAt) / MathF.Max(Time, 0.01f), 0, 1);

    private float WidthAt(float age) => StartWidth + (EndWidth - StartWidth) * age;
}
