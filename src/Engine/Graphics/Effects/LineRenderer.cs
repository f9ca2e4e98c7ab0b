using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws a line through points as a ribbon that faces the camera, or the direction of its object's z axis.</summary>
public sealed class LineRenderer : EffectRenderer
{
    /// <summary>The cosine of half the angle of a bend. In sharper bends, the corner would stick out too far.</summary>
    private const float MinBendCosine = 0.3f;

    public Vector3[] Points = [];

    /// <summary>Whether the points are relative to the object. Otherwise they are in world space.</summary>
    public bool InLocalSpace;
    public float StartWidth = 0.1f;
    public float EndWidth = 0.1f;
    public Color StartColor = Color.White;
    public Color EndColor = Color.White;

    /// <summary>Whether the ribbon faces along the object's z axis instead of towards the camera.</summary>
    public bool FacesOwnZ;
    public bool RoundEnds;

    /// <summary>A last piece leads back to the first point.</summary>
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

    /// <summary>The position of a point in the world. After the last point comes the first one again.</summary>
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

    /// <summary>Adds a flat band for each piece of the line, and round ends if wanted.</summary>
    internal override void Write(EffectBatch batch)
    {
        var pieces = Closed ? Points.Length : Points.Length - 1;
        if (pieces < 1) return;
        var tint = DrawnMaterials.Length > 0 && DrawnMaterials[0] is { } material ? material.Color : Color.White;
        var side = SideAt(batch, 0);
        for (var i = 0; i < pieces; i++)
        {
            var nextSide = SideAt(batch, i + 1);
            var (from, to) = (At(i), At(i + 1));

            // Where the piece starts and ends along the line, from 0 to 1.
            var (start, end) = (i / (float)pieces, (i + 1) / (float)pieces);
            var startSide = side * (WidthAt(start) / 2);
            var endSide = nextSide * (WidthAt(end) / 2);
            batch.Add(from - startSide, from + startSide, to + endSide, to - endSide,
                ColorAt(start) * tint, ColorAt(end) * tint, EffectShape.Flat);
            side = nextSide;
        }

        if (!RoundEnds || Closed) return;
        batch.AddDisc(At(0), StartWidth / 2, 0, StartColor * tint, EffectShape.Disc);
        batch.AddDisc(At(Points.Length - 1), EndWidth / 2, 0, EndColor * tint, EffectShape.Disc);
    }

    private float WidthAt(float fraction) => StartWidth + (EndWidth - StartWidth) * fraction;

    private Color ColorAt(float fraction) => Color.Lerp(StartColor, EndColor, fraction);

    /// <summary>The direction across the line at a point. It is a little longer in a bend, so that the line keeps its width.</summary>
    private Vector3 SideAt(EffectBatch batch, int point)
    {
        // An open line has nothing before its first point and nothing after its last one: there, the piece in question has no length.
        var position = At(point);
        var previous = position;
        if (point > 0) previous = At(point - 1);
        else if (Closed) previous = At(Points.Length - 1);
        var next = point + 1 < Points.Length || Closed ? At(point + 1) : position;

        var facing = FacesOwnZ ? Transform.Forward : position - (Vector3)batch.Eye;
        var sideBefore = Vector3.Cross(position - previous, facing).Normalized;
        var sideAfter = Vector3.Cross(next - position, facing).Normalized;
        var side = (sideBefore + sideAfter).Normalized;
        var cosine = Vector3.Dot(side, sideAfter.LengthSquared > 0 ? sideAfter : sideBefore);
        return cosine > MinBendCosine ? side / cosine : side;
    }
}
