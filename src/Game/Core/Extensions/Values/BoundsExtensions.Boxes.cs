namespace Rollendra.Game.Core;

public static partial class BoundsExtensions
{
    /// <summary>Returns the eight corners: first the four bottom ones, then the four top ones.</summary>
    public static Vector3[] GetVertices(this Bounds bounds)
    {
        var corners = new List<Vector3>(8);
        ReadOnlySpan<float> sides = [-1, 1];
        foreach (var y in sides)
            foreach (var z in sides)
                foreach (var x in sides) corners.Add(bounds.center + bounds.extents.Multiply(new Vector3(x, y, z)));
        return [.. corners];
    }

    public static Bounds ToBounds(this IEnumerable<Vector3> vertices)
    {
        var min = Vector3.One * float.MaxValue;
        var max = -min;
        foreach (var vertex in vertices) (min, max) = (vertex.Min(min), vertex.Max(max));
        return Bounds.FromMinMax(min, max);
    }

    public static Rect ToRect(this Vector2[] vertices)
    {
        var (min, max) = (vertices[0], vertices[0]);
        foreach (var vertex in vertices) (min, max) = (min.Min(vertex), max.Max(vertex));
        return Rect.FromMinMax(min, max);
    }

    public static Rect ToRect(this IEnumerable<Vector2> vertices) => vertices.ToArray().ToRect();

    /// <summary>Returns the smallest box that contains all given boxes.</summary>
    public static Bounds Encapsulate(this IList<Bounds> bounds)
    {
        var union = bounds.Count > 0 ? bounds[0] : throw new ArgumentException("Bounds list is empty.");
        for (var i = 1; i < bounds.Count; i++) union.Encapsulate(bounds[i]);
        return union;
    }

    /// <summary>Converts a box from the local space of `from` to that of `to`. Returns the bounding box of the converted corners.</summary>
    public static Bounds TransformBounds(this Transform from, Transform to, Bounds bounds) =>
        bounds.GetVertices().Select(corner => from.TransformPoint(corner, to)).ToBounds();

    /// <summary>Returns `from`, moved vertically to have its bottom at the same height as that of `to`.</summary>
    public static Bounds MoveToBottom(this Bounds from, Bounds to) => new(from.center.SetY(to.Min.y + from.extents.y), from.Size);

    public static Bounds SetMinMaxX(this Bounds bounds, float min, float max) =>
        Bounds.FromMinMax(bounds.Min.SetX(min), bounds.Max.SetX(max));
}
