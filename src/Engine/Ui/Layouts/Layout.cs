namespace Rollendra.Engine.Ui;

/// <summary>
/// Arranges what layouts hold, once a frame and only where something changed. Widths are settled before heights, as a text's height
/// depends on its width.
/// </summary>
public static class Layout
{
    /// <summary>Arranging may change what other layouts depend on. Those that never agree get no more rounds than this.</summary>
    private const int MostRounds = 8;

    private static readonly HashSet<RectTransform> marked = [];
    private static readonly List<(int Depth, RectTransform Rect)> due = [];
    private static RectTransform? arranging;

    /// <summary>Arranges a rectangle and all below it now, for those who need the sizes before the frame is drawn.</summary>
    public static void Rebuild(RectTransform rect)
    {
        Mark(rect);
        Settle();
    }

    /// <summary>What the element needs has changed, or what a layout on it holds.</summary>
    internal static void Mark(RectTransform rect)
    {
        if (TopOf(rect) is { } top) marked.Add(top);
    }

    /// <summary>A rectangle has another size; the layout that gave it the size knows.</summary>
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

    /// <summary>A part that was marked while it was built, and has since been put into a layout that will arrange it anyway.</summary>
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

        // A rectangle takes its own size before it shares it out.
        for (var i = 0; i < components.Count; i++)
            if (components[i] is ILayoutController controller and not LayoutGroup && components[i].Running) controller.Arrange(axis);
        for (var i = 0; i < components.Count; i++)
            if (components[i] is LayoutGroup { Running: true } group) ((ILayoutController)group).Arrange(axis);
        for (var i = 0; i < rect.ChildCount; i++)
            if (rect.GetChild(i) is RectTransform child) Arrange(child, axis);
    }

    /// <summary>The uppermost of the layouts that lie directly within each other; null when the element is in none.</summary>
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

    /// <summary>The answer of the highest priority; the largest one where several are of the same.</summary>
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
