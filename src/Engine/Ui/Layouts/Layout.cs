namespace Rollendra.Engine.Ui;

/// <summary>
/// Arranges the elements of all layouts, but only where something has changed. Widths are settled before heights, as a text's height
/// depends on its width.
/// </summary>
public static class Layout
{
    /// <summary>
    /// Arranging one layout can change what another one depends on, so that it has to be arranged again. This limit stops layouts that
    /// would change each other for ever.
    /// </summary>
    private const int MostRounds = 8;

    private static readonly HashSet<RectTransform> marked = [];
    private static readonly List<(int Depth, RectTransform Rect)> due = [];
    private static RectTransform? arranging;

    /// <summary>Arranges a rectangle and all below it at once, for code that needs the sizes before the frame is drawn.</summary>
    public static void Rebuild(RectTransform rect)
    {
        Mark(rect);
        Settle();
    }

    /// <summary>To be called when an element needs more or less room, or when a layout's elements have changed.</summary>
    internal static void Mark(RectTransform rect)
    {
        if (TopOf(rect) is { } top) marked.Add(top);
    }

    /// <summary>
    /// To be called when a rectangle's size has changed. A layout that has just set the size itself isn't arranged again.
    /// </summary>
    internal static void Resized(RectTransform rect)
    {
        if (TopOf(rect) is { } top && !ReferenceEquals(top, arranging)) marked.Add(top);
    }

    internal static void MarkParent(RectTransform rect)
    {
        if (rect.Parent is RectTransform parent) Mark(parent);
    }

    /// <summary>Arranges all that is marked.</summary>
    internal static void Settle()
    {
        if (arranging is not null) return;
        for (var round = 0; marked.Count > 0 && round < MostRounds; round++)
        {
            due.Clear();
            foreach (var rect in marked)
                if (!IsWithinMarked(rect)) due.Add((DepthOf(rect), rect));
            marked.Clear();
            due.Sort(static (a, b) => a.Depth.CompareTo(b.Depth));
            for (var i = 0; i < due.Count; i++) Arrange(due[i].Rect);
        }
    }

    /// <summary>
    /// Whether the rectangle was put into another marked layout after it was marked itself. That layout will arrange it anyway.
    /// </summary>
    private static bool IsWithinMarked(RectTransform rect) =>
        rect.IsAlive && TopOf(rect) is { } top && !ReferenceEquals(top, rect) && marked.Contains(top);

    private static void Arrange(RectTransform top)
    {
        if (!top.IsAlive || !top.SceneObject.ActiveInHierarchy) return;
        arranging = top;
        try
        {
            for (var axis = 0; axis < 2; axis++)
            {
                Measure(top, axis);
                Arrange(top, axis);
            }
        }
        finally
        {
            arranging = null;
        }
    }

    private static void Measure(RectTransform rect, int axis)
    {
        if (!HasController(rect)) return;
        for (var i = 0; i < rect.ChildCount; i++)
            if (rect.GetChild(i) is RectTransform child) Measure(child, axis);
        var components = rect.SceneObject.Components;
        for (var i = 0; i < components.Count; i++)
            if (components[i] is ILayoutController controller && components[i].Running) controller.Measure(axis);
    }

    private static void Arrange(RectTransform rect, int axis)
    {
        if (!HasController(rect)) return;
        var components = rect.SceneObject.Components;

        // The rectangle needs its own size first, because a layout group divides that among the children.
        for (var i = 0; i < components.Count; i++)
            if (components[i] is ILayoutController controller and not LayoutGroup && components[i].Running) controller.Arrange(axis);
        for (var i = 0; i < components.Count; i++)
            if (components[i] is LayoutGroup { Running: true } group) ((ILayoutController)group).Arrange(axis);
        for (var i = 0; i < rect.ChildCount; i++)
            if (rect.GetChild(i) is RectTransform child) Arrange(child, axis);
    }

    /// <summary>Goes up from the element as long as the parents are layouts, and returns the topmost one. Null if there is none.</summary>
    private static RectTransform? TopOf(RectTransform rect)
    {
        RectTransform? top = null;
        for (var at = rect; at is not null; at = at.Parent as RectTransform)
        {
            if (HasController(at)) top = at;
            else if (!ReferenceEquals(at, rect)) break;
        }

        return top;
    }

    private static bool HasController(RectTransform rect)
    {
        var components = rect.SceneObject.Components;
        for (var i = 0; i < components.Count; i++)
            if (components[i] is ILayoutController && components[i].Running) return true;
        return false;
    }

    private static int DepthOf(RectTransform rect)
    {
        var depth = 0;
        for (var at = rect.Parent; at is not null; at = at.Parent) depth++;
        return depth;
    }

    internal static float MinimumOf(RectTransform rect, int axis) => Ask(rect, axis, static (from, way) => from.Minimum(way));

    internal static float PreferredOf(RectTransform rect, int axis) =>
        MathF.Max(MinimumOf(rect, axis), Ask(rect, axis, static (from, way) => from.Preferred(way)));

    internal static float FlexibleOf(RectTransform rect, int axis) => Ask(rect, axis, static (from, way) => from.Flexible(way));

    /// <summary>The value of the component with the highest priority, or the largest value if several have that priority.</summary>
    private static float Ask(RectTransform rect, int axis, Func<ILayoutSized, int, float> question)
    {
        var answer = 0f;
        var priority = int.MinValue;
        var components = rect.SceneObject.Components;
        for (var i = 0; i < components.Count; i++)
        {
            if (components[i] is not ILayoutSized sized || !components[i].Running || sized.Priority < priority) continue;
            var value = question(sized, axis);
            if (value < 0 || (sized.Priority == priority && value < answer)) continue;
            answer = value;
            priority = sized.Priority;
        }

        return answer;
    }
}
