/*
 * Makes a medal's picture grow and fade in, together with a glow if the medal is special. Init
 * picks the pictures for the medal type, hides them and wraps their tween in animSequence, to
 * which Show and Hide pass their calls. Until Init gets a type other than None, those two do
 * nothing.
 */
using Rollendra.Engine.Audio;
using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Shell;

/// <summary>One medal that pops into its place.</summary>
public sealed class MedalAnimation : Component, IHideShowAnimation
{
    public Image medalImage = null!;
    public Image glow = null!;
    public AudioSource audioSource = null!;
    private Dialogs.HideShowAnimation? animSequence;

    public AudioSource AudioSource => audioSource;

    protected override void Awake() => Init(MedalType.None);

    public void Init(MedalType medalType)
    {
        medalImage.SceneObject.Active = medalType != MedalType.None;
        glow.SceneObject.Active = medalType == MedalType.Special;
        if (medalType == MedalType.None) return;

        (medalImage.Sprite, medalImage.Color) = (MedalSprites.Of(medalType), MedalSprites.ColorOf(medalType));
        var sequence = BuildAppearance(medalType == MedalType.Special ? [glow, medalImage] : [medalImage]);
        // Appended behind the longest tween, so the special effect is enabled at 0.4 s, when both
        // pictures are fully grown.
        if (medalType == MedalType.Special) sequence.AppendCall(() => GetComponent<SpecialMedalAnimation>()!.Enabled = true);
        animSequence = new Dialogs.HideShowAnimation(sequence);
    }

    private Sequence BuildAppearance(Image[] images)
    {
        var sequence = Tween.Sequence();
        foreach (var image in images)
        {
            // Read the scale before it is zeroed below, because it is the size to which the image
            // grows.
            var (rect, scale, alpha) = (image.Transform, image.Transform.LocalScale, image == glow ? SpecialMedalAnimation.GlowAlpha : 1);
            rect.LocalScale = Vector3.Zero;
            image.Color = image.Color.WithAlpha(0);
            // Both tweens start at 0 for all images: the fade ends at 0.3 s, the growth at 0.4 s.
            sequence.Insert(0, image.DOFade(alpha, 0.3f).Eased(Ease.Linear));
            sequence.Insert(0, Tween.To(() => rect.LocalScale, size => rect.LocalScale = size, scale, 0.4f).Eased(Ease.OutBack));
        }

        sequence.For(this);
        return sequence;
    }

    public void Show(bool animate) => animSequence?.Show(animate);

    public void Hide(bool animate) => animSequence?.Hide(animate);
}
