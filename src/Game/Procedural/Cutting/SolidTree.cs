namespace Rollendra.Game.Procedural;

/// <summary>
/// A BSP tree: divides space into the inside and the outside of a closed body, and splits other surfaces where they cross it. Branches
/// are only built when they are needed. Once the allowance is used up, the results are meaningless.
/// </summary>
internal sealed class SolidTree(List<CutPolygon> body, Allowance allowance)
{
    private const float Thickness = 1e-4f;

    /// <summary>The cost of splitting a polygon, in steps of the allowance. It includes the memory that the two halves need.</summary>
    private const int SplitCost = 60;

    /// <summary>
    /// In a body with more polygons than this, neighbours are nearly coplanar. Their planes aren't used in order, because each would split
    /// off next to nothing.
    /// </summary>
    private const int FineSurface = 64;

    private readonly Plane plane = body[body.Count > FineSurface ? (int)(body.Count * 0.618f) : 0].Plane;
    private List<CutPolygon>? unsorted = body;
    private SolidTree? front, back;

    private void Grow()
    {
        if (unsorted is null) return;
        var before = new List<CutPolygon>();
        var behind = new List<CutPolygon>();
        foreach (var polygon in unsorted)
        {
            var (near, far) = Sort(polygon);
            if (near is not null) before.Add(near);
            if (far is not null) behind.Add(far);
        }

        unsorted = null;
        if (before.Count > 0) front = new SolidTree(before, allowance);
        if (behind.Count > 0) back = new SolidTree(behind, allowance);
    }

    /// <summary>Both are null for a polygon that lies in the plane.</summary>
    private (CutPolygon? Before, CutPolygon? Behind) Sort(CutPolygon polygon)
    {
        var (isBefore, isBehind) = (false, false);
        foreach (ref readonly var corner in polygon.Corners.AsSpan())
        {
            var distance = plane.DistanceTo(corner.Place);
            isBefore |= distance >= Thickness;
            isBehind |= distance <= -Thickness;
        }

        allowance.Spend(isBefore && isBehind ? SplitCost : 1);
        if (isBefore && isBehind) return polygon.Split(Array.ConvertAll(polygon.Corners, Distance));
        return (isBefore ? polygon : null, isBehind ? polygon : null);
    }

    private float Distance(CutCorner corner) =>
        plane.DistanceTo(corner.Place) is var distance && MathF.Abs(distance) < Thickness ? 0 : distance;

    /// <param name="flushIsInside">Whether a piece that lies on the body's surface, and faces the same way, counts as inside.</param>
    public (List<CutPolygon> Inside, List<CutPolygon> Outside) Divide(IEnumerable<CutPolygon> surface, bool flushIsInside)
    {
        var inside = new List<CutPolygon>();
        var outside = new List<CutPolygon>();

        // Not recursive: the tree of a round body is as deep as the body has faces, which would overflow the call stack.
        var waiting = new Stack<(SolidTree? Tree, CutPolygon Piece, List<CutPolygon> End, SolidTree? Behind)>();
        foreach (var polygon in surface)
        {
            var (within, beyond) = (inside.Count, outside.Count);
            waiting.Push((this, polygon, outside, null));
            while (!allowance.IsUsedUp && waiting.TryPop(out var next))
            {
                if (next.Tree is { } tree) Pass(tree, next.Piece, next.Behind);
                else if (next.Behind != null && next.End == inside) waiting.Push((next.Behind, next.Piece, inside, null));
                else next.End.Add(next.Piece);
            }

            // A polygon that lies wholly on one side is kept whole instead of in pieces.
            if (outside.Count == beyond) Replace(inside, within, polygon);
            if (inside.Count == within) Replace(outside, beyond, polygon);
        }

        return (inside, outside);

        void Pass(SolidTree tree, CutPolygon piece, SolidTree? behind)
        {
            tree.Grow();
            var (near, far) = tree.Sort(piece);
            if (near is null && far is null)
            {
                // Unless flushIsInside, the piece is only inside if the body is on both sides of it: the back is checked after the front.
                if (!flushIsInside) behind ??= tree.back;
                else if (Vector3.Dot(piece.Plane.normal, tree.plane.normal) > 0) far = piece;
            }

            if (far is not null) waiting.Push((tree.back, far, inside, behind));
            if (near is not null || far is null) waiting.Push((tree.front, near ?? piece, outside, behind));
        }
    }

    private static void Replace(List<CutPolygon> list, int from, CutPolygon whole)
    {
        list.RemoveRange(from, list.Count - from);
        list.Add(whole);
    }
}
