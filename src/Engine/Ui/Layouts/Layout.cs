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
    private const int MaxRounds = 8;

    private static readonly HashSet<RectTransform> marked = [];
    private static readonly List<(int Depth, RectTransform Rect)> toArrange = [];
    private static RectTransform? arranging;

    /// <summary>Arranges a rectangle and its children immediately, for code that needs their sizes before the frame is drawn.</summary>
    public static void Rebuild(RectTransform rect)
    {
        Mark(rect);
        ArrangeNow();
    }

    /// <summary>To be called when an element needs more or less room, or when a layout's elements have changed.</summary>
    internal static void Mark(RectTransform rect)
    {
        if (FindTopLayout(rect) is { } top) marked.Add(top);
    }

    /// <summary>
    /// To be called when a rectangle's size has changed. A layout that has just set the size itself isn't arranged again.
    /// </summary>
    internal static void MarkResized(RectTransform rect)
    {
        if (FindTopLayout(rect) is { } top && !ReferenceEquals(top, arranging)) marked.Add(top);
    }

    internal static void MarkParent(RectTransform rect)
    {
        if (rect.Parent is RectTransform parent) Mark(parent);
    }

    /// <summary>Arranges all marked layouts.</summary>
    internal static void ArrangeNow()
    {
        if (arranging is not null) return;
        for (var round = 0; marked.Count > 0 && round < MaxRounds; round++)
        {
            toArrange.Clear();
            foreach (var rect in marked)
                if (!IsWithinMarked(rect)) toArrange.Add((DepthOf(rect), rect));
            marked.Clear();

            // Outer layouts come first, because they decide how large the inner ones are.
            toArrange.Sort(static (a, b) => a.Depth.CompareTo(b.Depth));
            for (var i = 0; i < toArrange.Count; i++) ArrangeAll(toArrange[i].Rect);
        }
    }

    /// <summary>
    /// Whether another marked layout contains this one, and will arrange it anyway. This happens if a layout is marked first and then moved
    /// into the other one.
    /// </summary>
    private static bool IsWithinMarked(RectTransform rect) =>
        rect.IsAlive && FindTopLayout(rect) is { } top && !ReferenceEquals(top, rect) && marked.Contains(top);

    /// <summary>Arranges everything in a topmost layout: first all widths, since heights can depend on them.</summary>
    private static void ArrangeAll(RectTransform top)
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

    /// <summary>Measures the layouts of a rectangle's children, then its own.</summary>
    private static void Measure(RectTransform rect, int axis)
    {
        // Stop at a rectangle without a layout. Layouts below it are marked and arranged on their own; see FindTopLayout().
        if (!HasController(rect)) return;
        for (var i = 0; i < rect.ChildCount; i++)
            if (rect.GetChild(i) is RectTransform child) Measure(child, axis);
        var components = rect.SceneObject.Components;
        for (var i = 0; i < components.Count; i++)
            if (components[i] is ILayoutController controller && components[i].Running) controller.Measure(axis);
    }

    /// <summary>Applies a rectangle's own layouts, then those of its children.</summary>
    private static void Arrange(RectTransform rect, int axis)
    {
        // Stop at a rectangle without a layout, as in Measure().
        if (!HasController(rect)) return;
        var components = rect.SceneObject.Components;

        // Components that set the rectangle's own size come first, because layout groups divide that size among the children.
        for (var i = 0; i < components.Count; i++)
            if (components[i] is ILayoutController controller and not LayoutGroup && components[i].Running) controller.Arrange(axis);
        for (var i = 0; i < components.Count; i++)
            if (components[i] is LayoutGroup { Running: true } group) ((ILayoutController)group).Arrange(axis);
        for (var i = 0; i < rect.ChildCount; i++)
            if (rect.GetChild(i) is RectTransform child) Arrange(child, axis);
    }

    /// <summary>Goes up from the element as long as the parents are layouts, and returns the topmost one. Null if there is none.</summary>
    private static RectTransform? FindTopLayout(RectTransform rect)
    {
        RectTransform? top = null;
        for (var current = rect; current is not null; current = current.Parent as RectTransform)
        {
            // The element itself needs no layout: it can be a text in a row, for example.
            if (HasController(current)) top = current;
            else if (!ReferenceEquals(current, rect)) break;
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
        for (var current = rect.Parent; current is not null; current = current.Parent) depth++;
        return depth;
    }

    internal static float MinimumOf(RectTransform rect, int axis) =>
        FindValue(rect, axis, static (component, axis) => component.Minimum(axis));

    internal static float PreferredOf(RectTransform rect, int axis) =>
        MathF.Max(MinimumOf(rect, axis), FindValue(rect, axis, static (component, axis) => component.Preferred(axis)));

    internal static float FlexibleOf(RectTransform rect, int axis) =>
        FindValue(rect, axis, static (component, axis) => component.Flexible(axis));

    /// <summary>The value of the component with the highest priority, or the largest value if several have that priority.</summary>
    private static float FindValue(RectTransform rect, int axis, Func<ILayoutSized, int, float> getValue)
    {
        var best = 0f;
        var bestPriority = int.MinValue;
        var components = rect.SceneObject.Components;
        for (var i = 0; i < components.Count; i++)
        {
            if (components[i] is not ILayoutSized sized || !components[i].Running || sized.Priority < bestPriority) continue;
            var value = getValue(sized, axis);

            // A negative value means that this component has none.
            if (value < 0 || (sized.Priority == bestPriority && value < best)) continue;
            best = value;
            bestPriority = sized.Priority;
        }

        return best;
    }
}
