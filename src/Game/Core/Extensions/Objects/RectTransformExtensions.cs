using Rollendra.Engine.Ui;

namespace Rollendra.Game.Core;

/// <summary>Gets and sets the size, position and anchors of UI rectangles. The pivot doesn't move when the size changes.</summary>
public static class RectTransformExtensions
{
    public static Vector2 GetSize(this RectTransform rect) => rect.Rect.Size;
    public static float GetWidth(this RectTransform rect) => rect.Rect.width;
    public static float GetHeight(this RectTransform rect) => rect.Rect.height;

    public static void SetSize(this RectTransform rect, Vector2 newSize) => rect.SizeDelta += newSize - rect.GetSize();
    public static void SetSize(this RectTransform rect, float width, float height) => rect.SetSize(new Vector2(width, height));
    public static void SetWidth(this RectTransform rect, float newWidth) => rect.SetSize(newWidth, rect.GetHeight());
    public static void SetHeight(this RectTransform rect, float newHeight) => rect.SetSize(rect.GetWidth(), newHeight);

    /// <summary>Sets the pivot and both anchors to the same normalized point (0 to 1), such as (0, 1) for the top left corner.</summary>
    public static void SetPivotAndAnchors(this RectTransform rect, Vector2 point) =>
        rect.Pivot = rect.AnchorMin = rect.AnchorMax = point;

    public static void SetAnchorMinX(this RectTransform rect, float x) => rect.AnchorMin = rect.AnchorMin.SetX(x);
    public static void SetAnchorMinY(this RectTransform rect, float y) => rect.AnchorMin = rect.AnchorMin.SetY(y);
    public static void SetAnchorMaxX(this RectTransform rect, float x) => rect.AnchorMax = rect.AnchorMax.SetX(x);
    public static void SetAnchorMaxY(this RectTransform rect, float y) => rect.AnchorMax = rect.AnchorMax.SetY(y);

    /// <summary>Sets the x position of the pivot relative to the anchors.</summary>
    public static void SetAnchorX(this RectTransform rect, float x) => rect.AnchoredPosition = rect.AnchoredPosition.SetX(x);
    public static void SetAnchorY(this RectTransform rect, float y) => rect.AnchoredPosition = rect.AnchoredPosition.SetY(y);
    public static void SetXPosition(this RectTransform rect, float x) => rect.SetAnchorX(x);

    /// <summary>Moves the pivot to a point in the parent's local space. The methods below do the same for a corner.</summary>
    public static void SetPositionOfPivot(this RectTransform rect, Vector2 p) => rect.LocalPosition = p.ToXy().SetZ(rect.LocalPosition.z);
    public static void SetLeftBottomPosition(this RectTransform rect, Vector2 p) => rect.SetCorner(Vector2.Zero, p);
    public static void SetLeftTopPosition(this RectTransform rect, Vector2 p) => rect.SetCorner(Vector2.Up, p);
    public static void SetRightBottomPosition(this RectTransform rect, Vector2 p) => rect.SetCorner(Vector2.Right, p);
    public static void SetRightTopPosition(this RectTransform rect, Vector2 p) => rect.SetCorner(Vector2.One, p);

    public static void SetDefaultScale(this RectTransform rect) => rect.LocalScale = Vector3.One;

    /// <summary>Returns the canvas of this object or of its nearest ancestor that has one.</summary>
    public static Canvas? GetParentCanvas(this RectTransform rect) => rect.GetComponentInParent<Canvas>();

    public static Rect GetWorldRect(this RectTransform rect) =>
        Rect.FromMinMax(rect.TransformPoint(rect.Rect.Min), rect.TransformPoint(rect.Rect.Max));

    /// <summary>Returns the offset, in canvas units, that would move the rectangle into its canvas. Doesn't move it.</summary>
    public static Vector2 FitIntoCanvas(this RectTransform rect)
    {
        var canvas = rect.GetParentCanvas()!;
        var world = rect.GetWorldRect();
        var area = canvas.PixelRect;

        // Assumes that the canvas starts at (0, 0), so that its size is also its top right corner.
        var overflowBottomLeft = (area.Min - world.Min).Max(Vector2.Zero);
        var overflowTopRight = (world.Max - area.Size).Max(Vector2.Zero);
        return (overflowBottomLeft - overflowTopRight) / canvas.Transform.LocalScale.FromXY();
    }

    /// <summary>Copies the position, rotation, scale, size, pivot and anchors of another rectangle.</summary>
    public static RectTransform CopyFrom(this RectTransform destination, RectTransform source)
    {
        destination.CopyLocalFrom(source);
        destination.AnchorMin = source.AnchorMin;
        destination.AnchorMax = source.AnchorMax;
        destination.Pivot = source.Pivot;
        destination.SizeDelta = source.SizeDelta;
        destination.AnchoredPosition = source.AnchoredPosition;
        return destination;
    }

    /// <param name="corner">The corner in normalized coordinates, such as (0, 1) for the top left.</param>
    private static void SetCorner(this RectTransform rect, Vector2 corner, Vector2 p) =>
        rect.SetPositionOfPivot(p + (rect.Pivot - corner) * rect.GetSize());
}
