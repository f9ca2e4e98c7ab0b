using Rollendra.Engine.Ui;

namespace Rollendra.Game.Ui;

/// <summary>Fluent extension methods that place and size elements. Most of them return the element itself.</summary>
public static class Placing
{
    public static RectTransform Rect(this Component element) => (RectTransform)element.Transform;

    /// <summary>Adds children to the element, in the given order. Nulls are skipped.</summary>
    public static T Holds<T>(this T parent, params Component?[] children) where T : Component
    {
        foreach (var child in children) child?.Transform.SetParent(parent.Transform, keepWorld: false);
        return parent;
    }

    /// <summary>Adds a child after all other children, and returns the child.</summary>
    public static T Add<T>(this Component parent, T child) where T : Component
    {
        parent.Holds(child);
        return child;
    }

    /// <summary>Runs an action on the element and returns the element, so that any property can be set within a chain of calls.</summary>
    public static T With<T>(this T element, Action<T> change) where T : Component
    {
        change(element);
        return element;
    }

    public static T Named<T>(this T element, string name) where T : Component => element.With(named => named.Name = name);

    /// <summary>Moves a panel by as much as it sticks out of the window.</summary>
    public static void KeepInWindow(this RectTransform panel)
    {
        var area = Neighbours.PixelAreaOf(panel);
        panel.Position += new Vector3(
            MathF.Max(0, -area.XMin) - MathF.Max(0, area.XMax - Screen.Width),
            MathF.Max(0, -area.YMin) - MathF.Max(0, area.YMax - Screen.Height));
    }

    /// <summary>Hides the element until it's needed.</summary>
    public static T Hidden<T>(this T element) where T : Component => element.With(hidden => hidden.SceneObject.Active = false);

    /// <summary>Lets the element fade together with its children, and returns the component that controls this.</summary>
    public static CanvasGroup AddCanvasGroup(this Component element, float alpha = 1) =>
        element.GetOrAddComponent<CanvasGroup>().With(group => group.Alpha = alpha);

    /// <summary>The point that stays in place when the element grows or rotates. The element's position refers to it too.</summary>
    public static T Pivoted<T>(this T element, Vector2 pivot) where T : Component => element.With(moved => moved.Rect().Pivot = pivot);

    /// <summary>Makes the parent's layout ignore the element.</summary>
    public static T OutsideLayout<T>(this T element) where T : Component =>
        element.With(free => free.GetOrAddComponent<LayoutElement>().Ignore = true);

    /// <summary>Makes the element as large as its content needs. For elements that aren't in a layout.</summary>
    public static T FittingContent<T>(this T element, bool width = true, bool height = true) where T : Component
    {
        var fitter = element.GetOrAddComponent<SizeFitter>();
        fitter.Width = width ? SizeFit.Preferred : SizeFit.None;
        fitter.Height = height ? SizeFit.Preferred : SizeFit.None;
        return element;
    }

    /// <summary>Takes the remaining width of its row, regardless of its content.</summary>
    public static T Stretching<T>(this T element, float share = 1) where T : Component => element.Sized(width: 0, flexibleWidth: share);

    public static T Padded<T>(this T layout, Padding padding) where T : LayoutGroup => layout.With(group => group.Padding = padding);

    public static T Padded<T>(this T layout, float all) where T : LayoutGroup => layout.Padded(new Padding(all));

    /// <summary>Aligns the layout's children if they don't fill it. In a column, they are no longer stretched to its width.</summary>
    public static T Aligned<T>(this T layout, Vector2 corner) where T : LineLayout
    {
        layout.ChildAlign = corner;
        layout.ExpandWidth = false;
        return layout;
    }

    /// <summary>Fills the parent, except for a margin on each side.</summary>
    public static T Fill<T>(this T element, float left = 0, float bottom = 0, float right = 0, float top = 0) where T : Component
    {
        element.Rect().Stretch(left, bottom, right, top);
        return element;
    }

    /// <summary>Anchors a point of the element to the same point of its parent, moved inwards by x and y.</summary>
    public static T At<T>(this T element, Vector2 corner, float x, float y, float width, float height) where T : Component
    {
        var inwards = new Vector2(corner.x > 0.5f ? -x : x, corner.y > 0.5f ? -y : y);
        element.Rect().Pin(corner, inwards, new Vector2(width, height));
        return element;
    }

    /// <summary>Spans the parent's width, at the given distance from its top.</summary>
    public static T AcrossTop<T>(this T element, float top, float height, float margin = 0) where T : Component
    {
        var rect = element.Rect();
        rect.AnchorMin = Corner.TopLeft;
        rect.AnchorMax = Corner.TopRight;
        rect.Pivot = Corner.Top;
        rect.OffsetMin = new Vector2(margin, -top - height);
        rect.OffsetMax = new Vector2(-margin, -top);
        return element;
    }

    /// <summary>Spans the parent's width, at the given distance from its bottom.</summary>
    public static T AcrossBottom<T>(this T element, float bottom, float height, float margin = 0) where T : Component
    {
        var rect = element.Rect();
        rect.AnchorMin = Corner.BottomLeft;
        rect.AnchorMax = Corner.BottomRight;
        rect.Pivot = Corner.Bottom;
        rect.OffsetMin = new Vector2(margin, bottom);
        rect.OffsetMax = new Vector2(-margin, bottom + height);
        return element;
    }

    /// <summary>Sets the size that the element requests from its parent's layout. Values of -1 are left unchanged.</summary>
    public static T Sized<T>(this T element, float width = -1, float height = -1, float flexibleWidth = -1, float flexibleHeight = -1)
        where T : Component
    {
        var layoutElement = element.GetOrAddComponent<LayoutElement>();
        if (width >= 0) layoutElement.PreferredWidth = layoutElement.MinWidth = width;
        if (height >= 0) layoutElement.PreferredHeight = layoutElement.MinHeight = height;
        if (flexibleWidth >= 0) layoutElement.FlexibleWidth = flexibleWidth;
        if (flexibleHeight >= 0) layoutElement.FlexibleHeight = flexibleHeight;
        return element;
    }
}
