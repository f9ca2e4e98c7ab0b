using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>Leaves a ribbon where its object was a moment ago.</summary>
public sealed class TrailRenderer : EffectRenderer
{
    /// <summary>The object must have moved this far before the trail gets another point.</summary>
    private const float MinStep = 0.05f;

    /// <summary>How long each piece stays, in seconds.</summary>
    public float Time = 0.5f;
    public float StartWidth = 0.5f;
    public float EndWidth;
    public Color StartColor = Color.White;
    public Color EndColor = Color.White.WithAlpha(0);

    /// <summary>The colours of stripes side by side, as in a rainbow. If empty, there is one ribbon in the colours above.</summary>
    public Color[] Stripes = [];
    public float Glow;

    /// <summary>The object that the ribbon moves along with. If null, the ribbon stays where it is in the world.</summary>
    public Transform? Ground;

    /// <summary>Where the object was and when, the oldest first. Positions are relative to <see cref="Ground"/>, if there is one.</summary>
    private readonly List<(Vector3 Position, double CreatedAt)> points = [];

    public void Clear() => points.Clear();

    protected override void OnEnable()
    {
        base.OnEnable();
        points.Clear();
    }

    protected override void AfterUpdate()
    {
        var expired = 0;
        while (expired < points.Count && Clock.Time - points[expired].CreatedAt > Time) expired++;
        points.RemoveRange(0, expired);

        var here = Transform.Position;
        if (points.Count > 0 && Vector3.Distance(ToWorld(points[^1].Position), here) <= MinStep) return;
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

    /// <summary>Adds one ribbon or, for a striped trail, one for each stripe.</summary>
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

    /// <summary>Adds a ribbon along the trail, which changes its colour towards the end.</summary>
    /// <param name="left">Where the ribbon begins and ends across the trail, from -0.5 to 0.5.</param>
    private void WriteRibbon(EffectBatch batch, Color startColor, Color endColor, float left, float right)
    {
        // From the object back to the oldest point, piece by piece. Ages go from 0 to 1.
        var newer = Transform.Position;
        var newerSide = Vector3.Zero;
        var newerAge = 0f;
        for (var i = points.Count - 1; i >= 0; i--)
        {
            var older = ToWorld(points[i].Position);
            var age = Math.Clamp((float)(Clock.Time - points[i].CreatedAt) / MathF.Max(Time, 0.01f), 0, 1);
            var side = Vector3.Cross(newer - older, older - (Vector3)batch.Eye).Normalized;

            // A piece without length, or one that is seen from its end.
            if (side.LengthSquared == 0) continue;
            var isFirstPiece = newerSide.LengthSquared == 0;
            if (isFirstPiece) newerSide = side;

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
