/*
 * Grows a text from nothing and then fades it out, once per instance. Awake hides it at scale
 * zero, and Show starts both tweens together: the text grows for 0.6 seconds, and the fade waits
 * that long before it runs for 0.3 seconds. The scene object is destroyed when the fade completes.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Objects;

/// <summary>A text that pops up above an object and fades out.</summary>
public sealed class AboveEntityWorldText : Component
{
    private const float FullScale = 3;
    private const float GrowTime = 0.6f, FadeTime = 0.3f;

    public WorldText text = null!;

    public string Text
    {
        get => text.Text;
        set => text.Text = value;
    }

    public Color Color
    {
        get => text.Color;
        set => text.Color = value;
    }

    protected override void Awake() => ResetState();

    public void ResetState()
    {
        text.Transform.LocalScale = Vector3.Zero;
        SetAlpha(1);
    }

    private void SetAlpha(float alpha)
    {
        text.Color = text.Color.WithAlpha(alpha);
        // The square makes the outline fade ahead of the letters: at an alpha of 0.5, it is down
        // to 0.25.
        text.OutlineColor = text.OutlineColor.WithAlpha(alpha * alpha);
    }

    /// <summary>Plays the animation, and then destroys the text.</summary>
    public void Show()
    {
        text.Transform.DOScale(Vector3.One * FullScale, GrowTime).Eased(Ease.OutElastic).OwnedBy(this);
        Tween.To(() => text.Color.a, SetAlpha, 0, FadeTime)
            .Eased(Ease.OutQuad).Delayed(GrowTime).OwnedBy(this).OnComplete(() => DestroyLater(SceneObject));
    }
}
