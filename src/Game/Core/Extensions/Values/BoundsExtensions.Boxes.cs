namespace Rollendra.Game.Core;

public static partial class BoundsExtensions
{
    /// <summary>The eight corners: x changes fastest, then z, and the bottom comes first.</summary>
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

    /// <summary>The smallest box that holds all the boxes.</summary>
    public static Bounds Encapsulate(this IList<Bounds> bounds)
    {
        var union = bounds.Count > 0 ? bounds[0] : throw new ArgumentException("Bounds list is empty.");
        for (var i = 1; i < bounds.Count; i++) union.Encapsulate(bounds[i]);
        return union;
    }

    /// <summary>Returns the smallest box in another object's space that holds a box given in this object's space.</summary>
    public static Bounds TransformBounds(this Transform from, Transform to, Bounds bounds) =>
        bounds.GetVertices().Select(corner => from.TransformPoint(corner, to)).ToBounds();

    /// <summary>Moves the first box up or down until its bottom is as high as that of the second.</summary>
    public static Bounds MoveToBottom(this Bounds from, Bounds to) => new(from.center.SetY(to.Min.y + from.extents.y), from.Size);

    public static Bounds SetMinMaxX(this Bounds bounds, float min, float max) =>
        Bounds.FromMinMax(bounds.Min.SetX(min), bounds.Max.SetX(max));
}
