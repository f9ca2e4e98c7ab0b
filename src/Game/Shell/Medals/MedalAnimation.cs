/*
 * Builds a medal's pictures and sound, and the tween in which the medal appears. Init chooses
 * between the plain picture and a separate view for the special medal, hides the chosen images and
 * stores their tween in animSequence, which Show and Hide use. The owner therefore calls Init
 * before Show, and plays the sound itself through AudioSource.
 */
using Rollendra.Engine.Audio;
using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Shell;

/// <summary>A medal with an animation in which it appears.</summary>
public sealed class MedalAnimation : Component, IView, IHideShowAnimation
{
    private static readonly Dictionary<MedalType, Color> ColorMap = new()
    {
        [MedalType.Bronze] = Color.Rgb(0xCD7F32),
        [MedalType.Silver] = Color.Rgb(0xC0C0C0),
        [MedalType.Gold] = Color.Rgb(0xFFD700),
        [MedalType.Platinum] = Color.Rgb(0x5C6E6F),
    };

    /// <summary>The parent of the special medal, which glows.</summary>
    private RectTransform container = null!;
    private Image medalImage = null!;
    private AudioSource audioSource = null!;

    private SceneObject? special;
    private HideShowAnimation? animSequence;

    public AudioSource AudioSource => audioSource;

    public float Radius
    {
        // The side is the diameter times the picture scale: radius 60 gives 120 * PictureScale.
        set => this.Rect().SizeDelta = Vector2.One * (value * 2 * MedalSprites.PictureScale);
    }

    void IView.Build() => this.At(Corner.Center, 0, 0, 0, 0).With(medal => medal.Radius = 60).Holds(
        container = Area().Fill(),
        medalImage = Picture().Fill().Hidden(),
        audioSource = Sound("medal"));

    /// <summary>Sets the type of the medal. It stays invisible until <see cref="Show"/> is called.</summary>
    public void Init(MedalType medalType)
    {
        // Remove the view from an earlier Init, or special medals would pile up in the container.
        DestroyNow(special);
        // The special medal brings its own pictures, so the plain one stays hidden for it too.
        medalImage.SceneObject.Active = medalType is not (MedalType.None or MedalType.Special);
        if (medalType == MedalType.None) return;

        if (medalType == MedalType.Special)
        {
            var glowing = container.Add(View<SpecialMedalAnimation>());
            special = glowing.SceneObject;
            var growAndFadeIn = HideAndAnimate(special.GetComponentsInChildren<Image>());
            // The view is built disabled and enabled only after the growth, at 0.4 s. Its Start
            // scales the glow as well, so running earlier it would compete with this tween for the
            // same scale.
            animSequence = new HideShowAnimation(growAndFadeIn.AppendCall(() => glowing.Enabled = true));
            return;
        }

        medalImage.Sprite = MedalSprites.Of(medalType);
        // None and Special have no entry in ColorMap and would throw here, but both have returned
        // above.
        medalImage.Color = ColorMap[medalType];
        animSequence = new HideShowAnimation(HideAndAnimate([medalImage]));
    }

    /// <summary>Hides the images, and returns an animation in which they fade in and grow to their full size.</summary>
    private Sequence HideAndAnimate(List<Image> images)
    {
        var sequence = Tween.Sequence();
        foreach (var image in images)
        {
            // Must be read before the next line zeroes it, because the tween needs it as its
            // target.
            var fullScale = image.Transform.LocalScale;
            image.Transform.LocalScale = Vector3.Zero;
            image.Color = image.Color.WithAlpha(0);
            sequence.Insert(0, image.DOFade(1, 0.3f).Eased(Ease.Linear));
            // Starts together with the fade but lasts 0.1 s longer, and OutBack overshoots the
            // full size before settling.
            sequence.Insert(0, image.Transform.DOScale(fullScale, 0.4f).Eased(Ease.OutBack));
        }

        sequence.OwnedBy(this);
        return sequence;
    }

    public void Show(bool animate) => animSequence?.Show(animate);

    public void Hide(bool animate) => animSequence?.Hide(animate);
}
