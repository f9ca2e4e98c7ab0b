using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>Leaves a ribbon where its object was a moment ago.</summary>
public sealed class TrailRenderer : EffectRenderer
{
    private const float ShortestStep = 0.05f;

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

    private readonly List<(Vector3 Position, double Born)> points = [];

    public void Clear() => points.Clear();

    protected override void OnEnable()
    {
        base.OnEnable();
        points.Clear();
    }

    protected override void AfterUpdate()
    {
        var expired = 0;
        while (expired < points.Count && Clock.Time - points[expired].Born > Time) expired++;
        points.RemoveRange(0, expired);
        var here = Transform.Position;
        if (points.Count > 0 && Vector3.Distance(InWorld(points[^1].Position), here) <= ShortestStep) return;
        points.Add((Ground?.InverseTransformPoint(here) ?? here, Clock.Time));
    }

    private Vector3 InWorld(Vector3 point) => Ground?.TransformPoint(point) ?? point;

    public override Bounds Bounds
    {
        get
        {
            var bounds = new Bounds(Transform.Position, Vector3.Zero);
            foreach (var (position, _) in points) bounds.Encapsulate(InWorld(position));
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

    /// <param name="left">Where the ribbon begins and ends across the trail, from -0.5 to 0.5.</param>
    private void WriteRibbon(EffectBatch batch, Color young, Color old, float left, float right)
    {
        var last = Transform.Position;
        var lastSide = Vector3.Zero;
        var lastAge = 0f;
        for (var i = points.Count - 1; i >= 0; i--)
        {
            var (position, born) = (InWorld(points[i].Position), points[i].Born);
            var age = Math.Clamp((float)(Clock.Time - born) / MathF.Max(Time, 0.01f), 0, 1);
            var side = Vector3.Cross(last - position, position - (Vector3)batch.Eye).Normalized;
            if (side.LengthSquared == 0) continue;
            if (lastSide.LengthSquared == 0) lastSide = side;
            var (near, far) = (Width(lastAge), Width(age));
            batch.Add(
                last + lastSide * (near * left), last + lastSide * (near * right),
                position + side * (far * right), position + side * (far * left),
                Color.Lerp(young, old, lastAge), Color.Lerp(young, old, age), EffectShape.Flat, Glow);
            last = position;
            lastSide = side;
            lastAge = age;
        }
    }

    private float Width(float age) => StartWidth + (EndWidth - StartWidth) * age;
}
