using Rollendra.Engine.Ui;

namespace Rollendra.Game.Core;

/// <summary>Sizes and anchors of interface rectangles. Whatever changes the size keeps the pivot in its place.</summary>
public static class RectTransformExtensions
{
    public static Vector2 GetSize(this RectTransform rect) => rect.Rect.Size;
    public static float GetWidth(this RectTransform rect) => rect.Rect.width;
    public static float GetHeight(this RectTransform rect) => rect.Rect.height;

    public static void SetSize(this RectTransform rect, Vector2 newSize) => rect.SizeDelta += newSize - rect.GetSize();
    public static void SetSize(this RectTransform rect, float width, float height) => rect.SetSize(new Vector2(width, height));
    public static void SetWidth(this RectTransform rect, float newWidth) => rect.SetSize(newWidth, rect.GetHeight());
    public static void SetHeight(this RectTransform rect, float newHeight) => rect.SetSize(rect.GetWidth(), newHeight);

    /// <summary>Hangs one point of the rectangle on the same point of its parent.</summary>
    public static void SetPivotAndAnchors(this RectTransform rect, Vector2 point) =>
        rect.Pivot = rect.AnchorMin = rect.AnchorMax = point;

    public static void SetAnchorMinX(this RectTransform rect, float x) => rect.AnchorMin = rect.AnchorMin.SetX(x);
    public static void SetAnchorMinY(this RectTransform rect, float y) => rect.AnchorMin = rect.AnchorMin.SetY(y);
    public static void SetAnchorMaxX(this RectTransform rect, float x) => rect.AnchorMax = rect.AnchorMax.SetX(x);
    public static void SetAnchorMaxY(this RectTransform rect, float y) => rect.AnchorMax = rect.AnchorMax.SetY(y);

    /// <summary>Moves the pivot, counted from the anchors.</summary>
    public static void SetAnchorX(this RectTransform rect, float x) => rect.AnchoredPosition = rect.AnchoredPosition.SetX(x);
    public static void SetAnchorY(this RectTransform rect, float y) => rect.AnchoredPosition = rect.AnchoredPosition.SetY(y);

    /// <summary>The canvas on the object or on the nearest one above it.</summary>
    public static Canvas? GetParentCanvas(this RectTransform rect) => rect.GetComponentInParent<Canvas>();
}
