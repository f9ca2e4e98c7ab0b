using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Ui;

/// <summary>Finds the control that lies next to another one on the screen.</summary>
public static class Neighbours
{
    /// <summary>How much more a distance to the side counts than one in the direction of the search.</summary>
    private const float AsideWeight = 3;
    private const float OffCentreWeight = 0.05f;

    /// <summary>Null when there is none in that direction.</summary>
    public static Selectable? Find(RectTransform from, MoveDirection direction, Func<Selectable, bool>? wanted = null)
    {
        var start = AreaOf(from);
        var view = from.GetComponentInParent<ScrollView>();
        Selectable? best = null;
        var bestRank = (Outside: true, Cost: float.PositiveInfinity);
        foreach (var control in Selectable.All)
        {
            if (control.Transform is not RectTransform rect || ReferenceEquals(rect, from) || wanted?.Invoke(control) == false) continue;
            if (Cost(start, AreaOf(rect), direction) is not { } cost) continue;

            // The focus leaves a list only at its end, and enters a list only at a control that is visible.
            var rank = (Outside: view is not null && !rect.IsChildOf(view.Transform), Cost: cost);
            if (rank.CompareTo(bestRank) >= 0 || !control.CanTakeFocus || IsScrolledAway(rect, from)) continue;
            best = control;
            bestRank = rank;
        }

        return best;
    }

    /// <summary>The control at the upper left; null when there is none.</summary>
    public static Selectable? First(Func<Selectable, bool> wanted) => Selectable.All
        .Where(control => control.Transform is RectTransform && wanted(control) && control.CanTakeFocus)
        .MinBy(control => AreaOf((RectTransform)control.Transform) is var area ? (MathF.Round(-area.YMax), area.XMin) : default);

    /// <summary>In pixels of the window.</summary>
    public static Rect AreaOf(RectTransform rect)
    {
        Span<Vector3> corners = stackalloc Vector3[4];
        rect.GetWorldCorners(corners);
        return new Rect(corners[0].x, corners[0].y, corners[2].x - corners[0].x, corners[2].y - corners[0].y);
    }

    private static bool IsScrolledAway(RectTransform rect, RectTransform from) =>
        rect.GetComponentInParent<ScrollView>() is { } view && !from.IsChildOf(view.Transform)
        && !AreaOf(view.Rect).Contains(AreaOf(rect).Center);

    private static float? Cost(Rect from, Rect to, MoveDirection direction)
    {
        var along = direction is MoveDirection.Left or MoveDirection.Right ? 0 : 1;
        var across = 1 - along;
        var way = to.Center - from.Center;
        var ahead = direction is MoveDirection.Right or MoveDirection.Up ? way[along] : -way[along];
        var reach = (from.Size + to.Size) / 2;
        var aside = MathF.Max(0, MathF.Abs(way[across]) - reach[across]);

        // A control in another row counts only if it begins beyond this one's end: a narrow row below doesn't lie "to the right".
        if (ahead < 1 || (aside > 0 && ahead < reach[along] - 1)) return null;
        return MathF.Max(0, ahead - reach[along]) + aside * AsideWeight + (ahead + MathF.Abs(way[across])) * OffCentreWeight;
    }
}
