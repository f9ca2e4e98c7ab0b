using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws a line through points as a ribbon that faces the camera, or the direction of its object's z axis.</summary>
public sealed class LineRenderer : EffectRenderer
{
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
        var pieces = Closed ? Points.Length : Points.Length - 1;
        if (pieces < 1) return;
        var tint = DrawnMaterials.Length > 0 && DrawnMaterials[0] is { } material ? material.Color : Color.White;
        var last = Side(batch, 0);
        for (var i = 0; i < pieces; i++)
        {
            var next = Side(batch, i + 1);
            var (from, to) = (At(i), At(i + 1));
            var (start, end) = (i / (float)pieces, (i + 1) / (float)pieces);
            var first = last * (WidthAt(start) / 2);
            var second = next * (WidthAt(end) / 2);
            batch.Add(from - first, from + first, to + second, to - second, ColorAt(start) * tint, ColorAt(end) * tint, EffectShape.Flat);
            last = next;
        }

        if (!RoundEnds || Closed) return;
        batch.AddDisc(At(0), StartWidth / 2, 0, StartColor * tint, EffectShape.Disc);
        batch.AddDisc(At(Points.Length - 1), EndWidth / 2, 0, EndColor * tint, EffectShape.Disc);
    }

    private float WidthAt(float share) => StartWidth + (EndWidth - StartWidth) * share;

    private Color ColorAt(float share) => Color.Lerp(StartColor, EndColor, share);

    /// <summary>The direction across the line at a point. It is a little longer in a bend, so that the line keeps its width.</summary>
    private Vector3 Side(EffectBatch batch, int point)
    {
        var here = At(point);
        var before = point > 0 ? At(point - 1) : Closed ? At(Points.Length - 1) : here;
        var after = point + 1 < Points.Length || Closed ? At(point + 1) : here;
        var facing = FacesOwnZ ? Transform.Forward : here - (Vector3)batch.Eye;
        var first = Vector3.Cross(here - before, facing).Normalized;
        var second = Vector3.Cross(after - here, facing).Normalized;
        var side = (first + second).Normalized;
        var turn = Vector3.Dot(side, second.LengthSquared > 0 ? second : first);
        return turn > 0.3f ? side / turn : side;
    }
}
