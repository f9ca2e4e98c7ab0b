/*
 * Passes plain static calls on this class straight to the transform and rectangle helpers, adding
 * no checks or state, so that results, side effects and exceptions are those of the target
 * methods.
 */
using Rollendra.Engine.Ui;

namespace Rollendra.Game.Core;

// Forwards to methods of other classes. These aren't extension methods, because all calls would become ambiguous.
public static partial class GameObjectExtensions
{
    public static List<Transform> Children(Transform transform, bool includeItself = false) =>
        TransformExtensions.Children(transform, includeItself);

    public static T InstantiateChild<T>(Transform parent, T source) where T : Component =>
        TransformExtensions.InstantiateChild(parent, source);

    public static Transform CopyLocalFrom(Transform destination, Transform source) =>
        TransformExtensions.CopyLocalFrom(destination, source);

    public static Transform CopyWorldFrom(Transform destination, Transform source) =>
        TransformExtensions.CopyWorldFrom(destination, source);

    /// <summary>
    /// Changes the x of AnchoredPosition and keeps its y. AnchorMin and AnchorMax stay as they are.
    /// </summary>
    public static void SetAnchorX(RectTransform rect, float x) => RectTransformExtensions.SetAnchorX(rect, x);

    public static void SetAnchorY(RectTransform rect, float y) => RectTransformExtensions.SetAnchorY(rect, y);
}
