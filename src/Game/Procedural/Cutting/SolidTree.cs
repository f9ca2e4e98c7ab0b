namespace Rollendra.Game.Procedural;

/// <summary>
/// A BSP tree: divides space into the inside and the outside of a closed body, and splits other surfaces where they cross it. Branches
/// are only built when they are needed. Once the allowance is used up, the results are meaningless.
/// </summary>
internal sealed class SolidTree(List<CutPolygon> body, Allowance allowance)
{
    /// <summary>Points that are nearer to the plane than this count as lying in it.</summary>
    private const float Thickness = 1e-4f;

    /// <summary>The cost of splitting a polygon, in steps of the allowance. It includes the memory that the two halves need.</summary>
    private const int SplitCost = 60;

    /// <summary>
    /// In a body with more polygons than this, neighbours are nearly coplanar. Their planes aren't used in order, because each would split
    /// off next to nothing.
    /// </summary>
    private const int FineSurface = 64;

    /// <summary>Where in the list of a fine body's polygons the next plane is taken from, as a fraction of the list's length.</summary>
    private const float PickedFraction = 0.618f;

    private readonly Plane plane = body[body.Count > FineSurface ? (int)(body.Count * PickedFraction) : 0].Plane;

    /// <summary>The body's polygons, until the branches are built from them.</summary>
    private List<CutPolygon>? unsorted = body;

    /// <summary>The space on either side of the plane. Without a branch, the front is outside the body and the back inside.</summary>
    private SolidTree? front, back;

    /// <summary>Sorts the polygons into those before and those behind the plane, and makes a branch of each group.</summary>
    private void BuildBranches()
    {
        if (unsorted is null) return;
        var frontPolygons = new List<CutPolygon>();
        var backPolygons = new List<CutPolygon>();
        foreach (var polygon in unsorted)
        {
            var (frontPart, backPart) = SplitByPlane(polygon);
            if (frontPart is not null) frontPolygons.Add(frontPart);
            if (backPart is not null) backPolygons.Add(backPart);
        }

        unsorted = null;
        if (frontPolygons.Count > 0) front = new SolidTree(frontPolygons, allowance);
        if (backPolygons.Count > 0) back = new SolidTree(backPolygons, allowance);
    }

    /// <summary>Divides a polygon at the plane. Both parts are null if the polygon lies in the plane.</summary>
    private (CutPolygon? Front, CutPolygon? Back) SplitByPlane(CutPolygon polygon)
    {
        var (reachesFront, reachesBack) = (false, false);
        foreach (ref readonly var corner in polygon.Corners.AsSpan())
        {
            var distance = plane.DistanceTo(corner.Position);
            reachesFront |= distance >= Thickness;
            reachesBack |= distance <= -Thickness;
        }

        allowance.Spend(reachesFront && reachesBack ? SplitCost : 1);
        if (reachesFront && reachesBack) return polygon.Split(Array.ConvertAll(polygon.Corners, RoundedDistance));
        return (reachesFront ? polygon : null, reachesBack ? polygon : null);
    }

    /// <summary>0 for corners that lie in the plane.</summary>
    private float RoundedDistance(CutCorner corner)
    {
        var distance = plane.DistanceTo(corner.Position);
        return MathF.Abs(distance) < Thickness ? 0 : distance;
    }

    /// <summary>Sorts the polygons of another surface, and splits those that cross the body.</summary>
    /// <param name="flushIsInside">Whether a piece that lies on the body's surface, and faces the same way, counts as inside.</param>
    public (List<CutPolygon> Inside, List<CutPolygon> Outside) Divide(IEnumerable<CutPolygon> surface, bool flushIsInside)
    {
        var inside = new List<CutPolygon>();
        var outside = new List<CutPolygon>();

        // The pieces that still have to pass through a branch. A piece whose branch is null has arrived, and belongs in its result list.
        // If it arrived inside, but lay in a plane of the body before, it also has to pass through the branch behind that plane.
        // This isn't recursive: the tree of a round body is as deep as the body has faces, which would overflow the call stack.
        var waiting = new Stack<(SolidTree? Branch, CutPolygon Piece, List<CutPolygon> Result, SolidTree? AlsoBehind)>();
        foreach (var polygon in surface)
        {
            var (insideBefore, outsideBefore) = (inside.Count, outside.Count);
            waiting.Push((this, polygon, outside, null));
            while (!allowance.IsUsedUp && waiting.TryPop(out var next))
            {
                if (next.Branch is { } branch) PassThrough(branch, next.Piece, next.AlsoBehind);
                else if (next.AlsoBehind != null && next.Result == inside) waiting.Push((next.AlsoBehind, next.Piece, inside, null));
                else next.Result.Add(next.Piece);
            }

            // A polygon that lies wholly on one side is kept whole instead of in pieces.
            if (outside.Count == outsideBefore) ReplaceFrom(insideBefore, inside, polygon);
            if (inside.Count == insideBefore) ReplaceFrom(outsideBefore, outside, polygon);
        }

        return (inside, outside);

        // Splits the piece by the branch's plane. Both parts then wait for what lies on their side of it.
        void PassThrough(SolidTree branch, CutPolygon piece, SolidTree? alsoBehind)
        {
            branch.BuildBranches();
            var (frontPart, backPart) = branch.SplitByPlane(piece);
            var liesInPlane = frontPart is null && backPart is null;
            if (liesInPlane && flushIsInside)
            {
                var facesSameWay = Vector3.Dot(piece.Plane.normal, branch.plane.normal) > 0;
                if (facesSameWay) backPart = piece;
            }
            else if (liesInPlane)
            {
                // The piece is only inside if the body is on both sides of it, so the back is checked after the front.
                alsoBehind ??= branch.back;
            }

            if (backPart is not null) waiting.Push((branch.back, backPart, inside, alsoBehind));
            if (frontPart is not null || backPart is null) waiting.Push((branch.front, frontPart ?? piece, outside, alsoBehind));
        }
    }

    /// <summary>Replaces all pieces from an index on by the polygon from which they were cut.</summary>
    private static void ReplaceFrom(int start, List<CutPolygon> pieces, CutPolygon original)
    {
        pieces.RemoveRange(start, pieces.Count - start);
        pieces.Add(original);
    }
}
