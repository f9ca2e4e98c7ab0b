namespace Rollendra.Game.Inspector;

/// <summary>The points of a preset curve, and its name.</summary>
public sealed class CurveHolder(string name, params BezierPoint[] points)
{
    public BezierPoint[] Points => [.. points];

    public CurveHolder Scale(float scale) => new(name, Array.ConvertAll(points, point => point * scale));

    public CurveHolder Name(string newName) => new(newName, Points);

    public override string ToString() => name;
}
