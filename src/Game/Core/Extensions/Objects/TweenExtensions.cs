/*
 * Builds each tween by handing Tween.To a getter, a setter, an end value and a duration; the
 * delegates hold on to the target. Rectangle tweens write through the setters of
 * RectTransformExtensions, which leave the other axis alone. Fades of several objects share one
 * alpha, read from the first graphic or from a captured variable for materials.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;

namespace Rollendra.Game.Core;

/// <summary>Shortcuts for common tweens.</summary>
public static class TweenExtensions
{
    public static Tween DoFade(this CanvasGroup group, float endValue, float duration) =>
        Tween.To(() => group.Alpha, alpha => group.Alpha = alpha, endValue, duration);

    /// <summary>
    /// The end value is the resulting width, not SizeDelta.x, so it also holds for stretched
    /// anchors.
    /// </summary>
    public static Tween DoWidth(this RectTransform rect, float endValue, float duration) =>
        Tween.To(rect.GetWidth, rect.SetWidth, endValue, duration);

    public static Tween DoHeight(this RectTransform rect, float endValue, float duration) =>
        Tween.To(rect.GetHeight, rect.SetHeight, endValue, duration);

    public static Tween DOAnchorPosX(this RectTransform rect, float endValue, float duration) =>
        Tween.To(() => rect.AnchoredPosition.x, rect.SetAnchorX, endValue, duration);

    public static Tween DOAnchorPosY(this RectTransform rect, float endValue, float duration) =>
        Tween.To(() => rect.AnchoredPosition.y, rect.SetAnchorY, endValue, duration);

    public static Tween DOScale(this Transform transform, Vector3 endValue, float duration) =>
        Tween.To(() => transform.LocalScale, scale => transform.LocalScale = scale, endValue, duration);

    public static Tween DOFade(this Graphic graphic, float endValue, float duration) => DOFade([graphic], endValue, duration);

    /// <summary>Fades graphics that have the same colour. If their colours differ, all get that of the first one.</summary>
    public static Tween DOFade(this IEnumerable<Graphic> graphics, float endValue, float duration)
    {
        // Each get and set enumerates the sequence again, so it must be repeatable. First throws
        // if it's empty.
        return Tween.To(() => graphics.First().Color.a, Set, endValue, duration);

        void Set(float alpha)
        {
            var color = graphics.First().Color.WithAlpha(alpha);
            foreach (var graphic in graphics) graphic.Color = color;
        }
    }

    /// <summary>Fades all materials that have a colour. Each one keeps its own colour.</summary>
    public static Tween DOFade(this IEnumerable<Material> materials, float endValue, float duration)
    {
        var faded = materials.Where(material => material is not null && material.HasProperty("_Color")).ToArray();
        // The first material sets the starting alpha for all: with alphas 1 and 0.5, the second
        // joins the first one's fade from 1. Without materials, the tween runs from 0 and changes
        // nothing.
        var value = faded.Length > 0 ? faded[0].Color.a : 0;
        return Tween.To(() => value, Set, endValue, duration);

        void Set(float alpha)
        {
            value = alpha;
            foreach (var material in faded) material.SetAlpha(alpha);
        }
    }
}
