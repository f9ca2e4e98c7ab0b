using Rollendra.Engine.Audio;
using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Race;

/// <summary>The clock at the top of the screen. In the last seconds, it turns red, pulsates and ticks.</summary>
public sealed class LevelTimer : Component, IView
{
    private const float HiddenY = 225;
    private const float ShownY = -75;

    /// <summary>How much the text grows with each pulse, as a fraction of its size.</summary>
    private const float PulseGrowth = 0.25f;

    private Label timer = null!;
    private Label bonusTime = null!;
    private Label bonusTitle = null!;

    /// <summary>Background of the clock. Its outline has the level's colour.</summary>
    private Shape circle = null!;
    private AudioSource tickingSound = null!;

    private HideShowAnimation transition = null!;
    private float initialFontSize;
    private float time;

    /// <summary>The clock shows a warning below this number of seconds. 0 disables the warning.</summary>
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
        circle = Box(Style.Ink0, Shape.Pill).Stroked(Style.Ink3, Style.Stroke * 2).With(box => box.Lip = Style.StripLip).Fill().Holds(
            timer = Text("", Style.Clock, align: TextAlign.Center).WithEvenDigits().Fill()),
        bonusTitle = Beside("BONUS TIME", Style.ButtonText, above: 27),
        bonusTime = Beside("", Style.Clock with { Size = 64 }, above: -22),
        tickingSound = Sound("tick"));

    private static Label Beside(string text, TextStyle style, float above) =>
        Text(text, style with { Edge = 8 }).At(Corner.Center, 164, above, 500, 80).Pivoted(Corner.Left)
            .With(label => label.AddCanvasGroup(alpha: 0));

    /// <summary>Moves the clock out of the screen, and creates the animation that slides it in.</summary>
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

        // Truncate to one decimal, because rounding could show too much time. Multiplying by the limit works because it is always 10.
        timer.Text = (MathF.Truncate(time * Limit) / Limit).ToString("N1");
        timer.Color = Style.Error;

        // Pulsate once per second: 1 at each full second, 0 halfway between two.
        var pulse = 0.5f + 0.5f * MathF.Cos(MathF.Tau * (time - Limit));
        timer.Size = initialFontSize * (1 + PulseGrowth * pulse);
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

    /// <summary>Shows the bonus time or the personal best beside the clock for the given number of seconds.</summary>
    public void ShowAdditional(float duration)
    {
        FadeIn(bonusTitle, 0, duration);
        FadeIn(bonusTime, 0.2f, duration);
    }

    /// <summary>Shows a label for the given number of seconds. It slides in from the right, and fades out at the end.</summary>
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
