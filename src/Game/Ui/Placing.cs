using Rollendra.Engine.Ui;

namespace Rollendra.Game.Ui;

/// <summary>Puts elements into place in the line that makes them.</summary>
public static class Placing
{
    public static RectTransform Rect(this Component element) => (RectTransform)element.Transform;

    /// <summary>Fills the parent, but for a margin on each side.</summary>
    public static T Fill<T>(this T element, float left = 0, float bottom = 0, float right = 0, float top = 0) where T : Component
    {
        element.Rect().Stretch(left, bottom, right, top);
        return element;
    }

    /// <summary>Hangs a point of the element on the same point of its parent, some way inwards.</summary>
    public static T At<T>(this T element, Vector2 corner, float x, float y, float width, float height) where T : Component
    {
        var inwards = new Vector2(corner.x > 0.5f ? -x : x, corner.y > 0.5f ? -y : y);
        element.Rect().Pin(corner, inwards, new Vector2(width, height));
        return element;
    }

    /// <summary>Lies over the parent's full width, so far from its top.</summary>
    public static T Across<T>(this T element, float top, float height, float margin = 0) where T : Component
    {
        var rect = element.Rect();
        (rect.AnchorMin, rect.AnchorMax, rect.Pivot) = (Corner.TopLeft, Corner.TopRight, Corner.Top);
        (rect.OffsetMin, rect.OffsetMax) = (new Vector2(margin, -top - height), new Vector2(-margin, -top));
        return element;
    }

    /// <summary>What the element wants from the layout that it lies in; -1 leaves a value as it is.</summary>
    public static T Sized<T>(this T element, float width = -1, float height = -1, float flexibleWidth = -1, float flexibleHeight = -1)
        where T : Component
    {
        var wishes = element.GetOrAddComponent<LayoutElement>();
        if (width >= 0) wishes.PreferredWidth = wishes.MinWidth = width;
        if (height >= 0) wishes.PreferredHeight = wishes.MinHeight = height;
        if (flexibleWidth >= 0) wishes.FlexibleWidth = flexibleWidth;
        if (flexibleHeight >= 0) wishes.FlexibleHeight = flexibleHeight;
        return element;
    }
}
