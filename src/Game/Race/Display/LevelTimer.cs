using Rollendra.Engine.Audio;
using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Race;

/// <summary>The clock at the top of the screen. In the last seconds it turns red, beats and ticks.</summary>
public sealed class LevelTimer : Component, IView
{
    private const float HiddenY = 225;
    private const float ShownY = -75;

    /// <summary>How much the number grows with each beat, as a fraction of its size.</summary>
    private const float BeatGrowth = 0.25f;

    private Label timer = null!;
    private Label bonusTime = null!;
    private Label bonusTitle = null!;

    /// <summary>The clock's plate; its ring has the level's colour and its lip the dark shade.</summary>
    private Shape circle = null!;
    private AudioSource tickingSound = null!;

    private HideShowAnimation transition = null!;
    private float initialFontSize;
    private float time;

    /// <summary>The clock warns while it shows fewer seconds than this. If it is 0, the clock never warns.</summary>
    [field: Stored] public float Limit { get; set; }

    public string BonusTime
    {
        get => bonusTime.Text;
        set => bonusTime.Text = value;
    }

    public string BonusTitle
    {
        get => bonusTitle.Text;
        set => bonusTitle.Text = value;
    }

    public Color Color
    {
        set
        {
            var dark = value.TransformHSV(1, 1, 0.3f);
            circle.StrokeColor = value;
            circle.LipColor = dark;
            foreach (var label in new[] { timer, bonusTime, bonusTitle }) label.OutlineColor = dark;
        }
    }

    public float Time
    {
        get => time;
        set
        {
            time = value;
            if (time < Limit && Limit != 0) ShowWarning();
            else ShowSeconds();
        }
    }

    void IView.Build() => this.At(Corner.Top, 0, -ShownY, 264, 112).Pivoted(Corner.Center).Holds(
        circle = Box(Style.Ink0, Shape.Pill).Stroked(Style.Ink3, Style.Stroke * 2).With(plate => plate.Lip = Style.StripLip).Fill().Holds(
            timer = Text("", Style.Clock, align: TextAlign.Center).WithEvenDigits().Fill()),
        bonusTitle = Beside("BONUS TIME", Style.ButtonText, above: 27),
        bonusTime = Beside("", Style.Clock with { Size = 64 }, above: -22),
        tickingSound = Sound("tick"));

    private static Label Beside(string text, TextStyle style, float above) =>
        Text(text, style with { Edge = 8 }).At(Corner.Center, 164, above, 500, 80).Pivoted(Corner.Left)
            .With(label => label.AddCanvasGroup(alpha: 0));

    /// <summary>Hides the clock above the screen, and prepares the animation that lets it slide in.</summary>
    protected override void Awake()
    {
        initialFontSize = timer.Size;
        tickingSound.Group = SoundManager.Instance?.EffectsGroup;
        tickingSound.Loop = true;
        tickingSound.Volume = 0;
        var rect = (RectTransform)Transform;
        var group = SceneObject.GetOrAddComponent<CanvasGroup>();
        rect.SetAnchorY(HiddenY);
        group.Alpha = 0;
        transition = new HideShowAnimation(Tween.Sequence()
            .Append(rect.DOAnchorPosY(ShownY, 1).Eased(Ease.OutCubic))
            .Join(group.DoFade(1, 1).Eased(Ease.OutCubic)));
    }

    protected override void Start() => tickingSound.Play();

    private void ShowWarning()
    {
        tickingSound.Volume = 1 - time / Limit;

        // Since the limit is 10, this cuts off all decimals but the first.
        timer.Text = (MathF.Truncate(time * Limit) / Limit).ToString("N1");
        timer.Color = Style.Error;

        // Beats once a second: 1 at each full second, 0 in the middle between two.
        var beat = 0.5f + 0.5f * MathF.Cos(MathF.Tau * (time - Limit));
        timer.Size = initialFontSize * (1 + BeatGrowth * beat);
    }

    private void ShowSeconds()
    {
        timer.Color = Color.White;
        timer.Text = MathF.Truncate(time).ToString("N0");
    }

    public void ShowTimer() => transition.Show(animate: true);

    public void HideTimer(bool animate)
    {
        transition.Hide(animate);
        Tween.To(() => tickingSound.Volume, volume => tickingSound.Volume = volume, 0, 0.4f).Eased(Ease.InQuad).OwnedBy(tickingSound);
    }

    /// <summary>Shows the bonus or the record beside the clock for a while.</summary>
    public void ShowAdditional(float duration)
    {
        FadeIn(bonusTitle, 0, duration);
        FadeIn(bonusTime, 0.2f, duration);
    }

    /// <summary>Lets a label slide in from the right, and fade away after a while.</summary>
    public static void FadeIn(Label label, float delay, float duration)
    {
        const float slideDistance = 100;
        var group = label.SceneObject.GetOrAddComponent<CanvasGroup>();
        var finalX = label.Rect.AnchoredPosition.x;
        group.Alpha = 1;
        label.Rect.SetAnchorX(finalX + slideDistance);
        label.Rect.DOAnchorPosX(finalX, 1).Eased(Ease.OutExpo).Delayed(delay).On(TweenClock.Real).OwnedBy(label);
        group.DoFade(0, 0.3f).Delayed(delay + duration).On(TweenClock.Real).OwnedBy(label);
    }
}
