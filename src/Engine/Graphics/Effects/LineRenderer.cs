using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws a line through several points, as a ribbon that faces the camera or along its object's z axis.</summary>
public sealed class LineRenderer : EffectRenderer
{
    /// <summary>Minimum cosine of half the angle of a bend. In sharper bends, a full corner would stick out too far.</summary>
    private const float MinBendCosine = 0.3f;

    public Vector3[] Points = [];

    /// <summary>Whether the points are in local space. Otherwise they are in world space.</summary>
    public bool InLocalSpace;
    public float StartWidth = 0.1f;
    public float EndWidth = 0.1f;
    public Color StartColor = Color.White;
    public Color EndColor = Color.White;

    /// <summary>Whether the ribbon faces along the object's z axis instead of towards the camera.</summary>
    public bool FacesOwnZ;
    public bool RoundEnds;

    /// <summary>Whether the last point is connected to the first one.</summary>
    public bool Closed;

    public float Width
    {
        get => StartWidth;
        set => StartWidth = EndWidth = value;
    }

    public Color Color
    {
        get => StartColor;
        set => StartColor = EndColor = value;
    }

    /// <summary>Returns a point in world space. After the last point, the index starts again at the first one.</summary>
    internal Vector3 At(int point) =>
        InLocalSpace ? Transform.TransformPoint(Points[point % Points.Length]) : Points[point % Points.Length];

    public override Bounds Bounds
    {
        get
        {
            if (Points.Length == 0) return new Bounds(Transform.Position, Vector3.Zero);
            var bounds = new Bounds(At(0), Vector3.Zero);
            for (var i = 1; i < Points.Length; i++) bounds.Encapsulate(At(i));
            bounds.extents += Vector3.One * MathF.Max(StartWidth, EndWidth);
            return bounds;
        }
    }

    internal override void Write(EffectBatch batch)
    {
        var segments = Closed ? Points.Length : Points.Length - 1;
        if (segments < 1) return;
        var tint = DrawnMaterials.Length > 0 && DrawnMaterials[0] is { } material ? material.Color : Color.White;
        var side = SideAt(batch, 0);
        for (var i = 0; i < segments; i++)
        {
            var nextSide = SideAt(batch, i + 1);
            var (from, to) = (At(i), At(i + 1));

            // The start and end of the segment as fractions of the line.
            var (start, end) = (i / (float)segments, (i + 1) / (float)segments);
            var startSide = side * (WidthAt(start) / 2);
            var endSide = nextSide * (WidthAt(end) / 2);
            batch.Add(from - startSide, from + startSide, to + endSide, to - endSide,
                ColorAt(start) * tint, ColorAt(end) * tint, EffectShape.Flat);
            side = nextSide;
        }

        if (!RoundEnds || Closed) return;
        batch.AddDisc(At(0), StartWidth / 2, angle: 0, StartColor * tint, EffectShape.Disc);
        batch.AddDisc(At(Points.Length - 1), EndWidth / 2, angle: 0, EndColor * tint, EffectShape.Disc);
    }

    private float WidthAt(float fraction) => StartWidth + (EndWidth - StartWidth) * fraction;

    private Color ColorAt(float fraction) => Color.Lerp(StartColor, EndColor, fraction);

    /// <summary>Returns the direction across the line at a point. It is longer in a bend, so that the line keeps its width.</summary>
    private Vector3 SideAt(EffectBatch batch, int point)
    {
        // An end of an open line has only one neighbour. The point itself replaces the other one: sideBefore or sideAfter is then zero.
        var position = At(point);
        var hasPrevious = point > 0 || Closed;
        var hasNext = point + 1 < Points.Length || Closed;
        var previous = hasPrevious ? At(point - 1 + Points.Length) : position;
        var next = hasNext ? At(point + 1) : position;

        var facing = FacesOwnZ ? Transform.Forward : position - (Vector3)batch.Eye;
        var sideBefore = Vector3.Cross(position - previous, facing).Normalized;
        var sideAfter = Vector3.Cross(next - position, facing).Normalized;
        var side = (sideBefore + sideAfter).Normalized;
        var cosine = Vector3.Dot(side, sideAfter.LengthSquared > 0 ? sideAfter : sideBefore);
        return cosine > MinBendCosine ? side / cosine : side;
    }
}
