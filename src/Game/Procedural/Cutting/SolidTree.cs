namespace Rollendra.Game.Procedural;

/// <summary>
/// A BSP tree that divides space into the inside and the outside of a closed body, and splits other surfaces where they cross the body.
/// Branches are built lazily. Once the allowance is used up, the results are incomplete.
/// </summary>
internal sealed class SolidTree(List<CutPolygon> body, Allowance allowance)
{
    /// <summary>Points within this distance of a plane are treated as lying in it.</summary>
    private const float Thickness = 1e-4f;

    /// <summary>The cost of splitting a polygon, in steps of the allowance. It includes the memory that the two halves need.</summary>
    private const int SplitCost = 60;

    /// <summary>
    /// Up to this number of polygons, the tree uses their planes in order. Larger bodies are usually round: neighbouring polygons are then
    /// nearly coplanar, and using them one after the other would make the tree very deep.
    /// </summary>
    private const int MaxOrderedPolygons = 64;

    /// <summary>For larger bodies, the position in the list of polygons from which the next plane is taken, from 0 to 1.</summary>
    private const float PlaneFraction = 0.618f;

    private readonly Plane plane = body[body.Count > MaxOrderedPolygons ? (int)(body.Count * PlaneFraction) : 0].Plane;

    /// <summary>The body's polygons, until the branches are built from them.</summary>
    private List<CutPolygon>? unsorted = body;

    /// <summary>The space on either side of the plane. Without a branch, the front is outside the body and the back inside.</summary>
    private SolidTree? front, back;

    /// <summary>A piece of a polygon on its way down the tree.</summary>
    /// <param name="Branch">The next branch that splits the piece. Null if the piece has arrived at a leaf.</param>
    /// <param name="Result">Receives the piece at a leaf: the list of pieces inside the body, or of those outside.</param>
    /// <param name="BranchBehind">If the piece lies in a plane, the space behind it. It is checked after the space in front.</param>
    private readonly record struct PendingPiece(SolidTree? Branch, CutPolygon Piece, List<CutPolygon> Result, SolidTree? BranchBehind);

    /// <summary>Divides the polygons into those in front of the plane and those behind it, and makes a branch for each group.</summary>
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

    /// <summary>Divides the polygons of another surface into those inside and those outside the body. Splits those that cross it.</summary>
    /// <param name="flushIsInside">Whether a piece that lies on the body's surface, and faces the same way, counts as inside.</param>
    public (List<CutPolygon> Inside, List<CutPolygon> Outside) Divide(IEnumerable<CutPolygon> surface, bool flushIsInside)
    {
        var inside = new List<CutPolygon>();
        var outside = new List<CutPolygon>();

        // Uses a stack instead of recursion: the tree of a round body can be as deep as the body has polygons.
        var pending = new Stack<PendingPiece>();
        foreach (var polygon in surface)
        {
            var (insideBefore, outsideBefore) = (inside.Count, outside.Count);
            pending.Push(new PendingPiece(this, polygon, outside, null));
            while (!allowance.IsUsedUp && pending.TryPop(out var next))
            {
                // A piece with a BranchBehind lies in a plane. It is only inside if the spaces on both sides of the plane are.
                var mustCheckBehind = next.BranchBehind != null && next.Result == inside;
                if (next.Branch is { } branch) SplitByBranch(branch, next.Piece, next.BranchBehind);
                else if (mustCheckBehind) pending.Push(new PendingPiece(next.BranchBehind, next.Piece, inside, null));
                else next.Result.Add(next.Piece);
            }

            // If all pieces ended up on the same side, keep the original polygon instead.
            if (outside.Count == outsideBefore) ReplaceFrom(insideBefore, inside, polygon);
            if (inside.Count == insideBefore) ReplaceFrom(outsideBefore, outside, polygon);
        }

        return (inside, outside);

        // Splits the piece by the branch's plane. The part in front of it continues in the front branch, the other in the back branch.
        void SplitByBranch(SolidTree branch, CutPolygon piece, SolidTree? branchBehind)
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
                // Continue in front of the plane, and remember to check the space behind it later.
                branchBehind ??= branch.back;
            }

            if (backPart is not null) pending.Push(new PendingPiece(branch.back, backPart, inside, branchBehind));
            if (frontPart is not null || backPart is null)
                pending.Push(new PendingPiece(branch.front, frontPart ?? piece, outside, branchBehind));
        }
    }

    /// <summary>Replaces the pieces from the start index to the end of the list with the polygon from which they were cut.</summary>
    private static void ReplaceFrom(int start, List<CutPolygon> pieces, CutPolygon original)
    {
        pieces.RemoveRange(start, pieces.Count - start);
        pieces.Add(original);
    }
}
