using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Ui;

/// <summary>Finds the control that lies next to another one on the screen.</summary>
public static class Neighbours
{
    /// <summary>Weight of the sideways distance. The distance in the direction of the search has a weight of 1.</summary>
    private const float AsideWeight = 3;

    /// <summary>Weight of the distance between the centres. It's small, because it only decides between equally near controls.</summary>
    private const float CentreWeight = 0.05f;

    /// <summary>The control to which the focus moves in a direction; null if there is none.</summary>
    public static Selectable? Find(RectTransform from, MoveDirection direction, Func<Selectable, bool>? wanted = null)
    {
        var fromArea = PixelAreaOf(from);
        var view = from.GetComponentInParent<ScrollView>();
        Selectable? best = null;

        // Ranks are compared value by value, and false comes before true.
        var bestRank = (LeavesView: true, Distance: float.PositiveInfinity);
        foreach (var control in Selectable.All)
        {
            if (control.Transform is not RectTransform rect || ReferenceEquals(rect, from) || wanted?.Invoke(control) == false) continue;
            if (Distance(fromArea, PixelAreaOf(rect), direction) is not { } distance) continue;

            // The focus leaves a list only at its end, and enters a list only at a control that is visible.
            var rank = (LeavesView: view is not null && !rect.IsChildOf(view.Transform), Distance: distance);
            if (rank.CompareTo(bestRank) >= 0 || !control.CanTakeFocus || IsScrolledAway(rect, from)) continue;
            best = control;
            bestRank = rank;
        }

        return best;
    }

    /// <summary>The control at the upper left; null when there is none.</summary>
    public static Selectable? First(Func<Selectable, bool> wanted) => Selectable.All
        .Where(control => control.Transform is RectTransform && wanted(control) && control.CanTakeFocus)
        .MinBy(PlaceInReadingOrder);

    /// <summary>For comparisons: controls of the same row are ordered from left to right.</summary>
    private static (float Row, float Left) PlaceInReadingOrder(Selectable control)
    {
        var area = PixelAreaOf((RectTransform)control.Transform);
        return (MathF.Round(-area.YMax), area.XMin);
    }

    /// <summary>In pixels of the window.</summary>
    public static Rect PixelAreaOf(RectTransform rect)
    {
        Span<Vector3> corners = stackalloc Vector3[4];
        rect.GetWorldCorners(corners);
        return new Rect(corners[0].x, corners[0].y, corners[2].x - corners[0].x, corners[2].y - corners[0].y);
    }

    private static bool IsScrolledAway(RectTransform rect, RectTransform from) =>
        rect.GetComponentInParent<ScrollView>() is { } view && !from.IsChildOf(view.Transform)
        && !PixelAreaOf(view.Rect).Contains(PixelAreaOf(rect).Center);

    /// <summary>Returns a weighted distance between two controls. Null if the second one doesn't lie in the given direction.</summary>
    private static float? Distance(Rect from, Rect to, MoveDirection direction)
    {
        // Axis 0 is horizontal, 1 vertical.
        var along = direction is MoveDirection.Left or MoveDirection.Right ? 0 : 1;
        var across = 1 - along;
        var betweenCentres = to.Center - from.Center;
        var ahead = direction is MoveDirection.Right or MoveDirection.Up ? betweenCentres[along] : -betweenCentres[along];

        // If the centres are this far apart, the edges touch.
        var touching = (from.Size + to.Size) / 2;
        var aside = MathF.Max(0, MathF.Abs(betweenCentres[across]) - touching[across]);

        // If a control lies diagonally ahead, all of it must be ahead, not just its centre. For example, a control of another row only
        // counts as "to the right" if all of it is further right. Rounding errors of up to a pixel are allowed.
        const float pixel = 1;
        var isDiagonal = aside > 0;
        if (ahead < pixel || (isDiagonal && ahead < touching[along] - pixel)) return null;
        var gap = MathF.Max(0, ahead - touching[along]);
        var centreDistance = ahead + MathF.Abs(betweenCentres[across]);
        return gap + aside * AsideWeight + centreDistance * CentreWeight;
    }
}
