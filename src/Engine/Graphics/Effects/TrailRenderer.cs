using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws a ribbon along the recent path of its object.</summary>
public sealed class TrailRenderer : EffectRenderer
{
    /// <summary>The minimum distance between two points of the trail.</summary>
    private const float MinStep = 0.05f;

    /// <summary>The lifetime of each point, in seconds.</summary>
    public float Time = 0.5f;
    public float StartWidth = 0.5f;
    public float EndWidth;
    public Color StartColor = Color.White;
    public Color EndColor = Color.White.WithAlpha(0);

    /// <summary>The colours of parallel stripes, as in a rainbow. If empty, the trail is a single ribbon.</summary>
    public Color[] Stripes = [];
    public float Glow;

    /// <summary>The object on which the trail lies, and with which it moves. If null, the trail stays where it is.</summary>
    public Transform? Ground;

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

        var here = Transform.Position;
        if (points.Count > 0 && Vector3.Distance(ToWorld(points[^1].Position), here) <= MinStep) return;

        // In the local space of the ground, the point moves along with it.
        points.Add((Ground?.InverseTransformPoint(here) ?? here, Clock.Time));
    }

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
        if (Stripes.Length == 0)
        {
            WriteRibbon(batch, StartColor, EndColor, -0.5f, 0.5f);
            return;
        }

        for (var i = 0; i < Stripes.Length; i++)
            WriteRibbon(batch, Stripes[i] * StartColor, Stripes[i] * EndColor,
                i / (float)Stripes.Length - 0.5f, (i + 1f) / Stripes.Length - 0.5f);
    }

    /// <param name="left">The left edge of the ribbon, as a fraction of the trail's width. -0.5 is the left edge of the trail.</param>
    /// <param name="right">The right edge of the ribbon. 0.5 is the right edge of the trail.</param>
    private void WriteRibbon(EffectBatch batch, Color startColor, Color endColor, float left, float right)
    {
        // Goes from the object back to the oldest point. Ages are fractions of the lifetime.
        var lifetime = MathF.Max(Time, 0.01f);
        var newer = Transform.Position;
        var newerSide = Vector3.Zero;
        var newerAge = 0f;
        for (var i = points.Count - 1; i >= 0; i--)
        {
            var older = ToWorld(points[i].Position);
            var age = Math.Clamp((float)(Clock.Time - points[i].CreatedAt) / lifetime, 0, 1);
            var side = Vector3.Cross(newer - older, older - (Vector3)batch.Eye).Normalized;

            // Skip segments without length, or seen exactly from their end.
            if (side.LengthSquared == 0) continue;
            var isFirstSegment = newerSide.LengthSquared == 0;
            if (isFirstSegment) newerSide = side;

            var (newerWidth, olderWidth) = (WidthAt(newerAge), WidthAt(age));
            batch.Add(
                newer + newerSide * (newerWidth * left), newer + newerSide * (newerWidth * right),
                older + side * (olderWidth * right), older + side * (olderWidth * left),
                Color.Lerp(startColor, endColor, newerAge), Color.Lerp(startColor, endColor, age), EffectShape.Flat, Glow);
            newer = older;
            newerSide = side;
            newerAge = age;
        }
    }

    private float WidthAt(float age) => StartWidth + (EndWidth - StartWidth) * age;
}
