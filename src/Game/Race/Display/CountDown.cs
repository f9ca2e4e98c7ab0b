using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Race;

/// <summary>Shows a countdown that ends with "GO". Each number is shown for a second, while it shrinks and fades out.</summary>
public sealed class CountDown : Component, IView
{
    private const float MaxFontSize = 400;
    private const float HeightAboveCenter = 256;
    private Label time = null!;
    private CanvasGroup opacity = null!;

    void IView.Build() => opacity = this.At(Corner.Center, 0, HeightAboveCenter, 1200, 500)
        .Holds(time = Text("", Style.Countdown, align: TextAlign.Center).Fill())
        .AddCanvasGroup(alpha: 0);

    public void colorize(Color level) => time.OutlineColor = level.TransformHSV(1, 1, 0.3f);

    /// <summary>Counts down from the given number of seconds, and then shows "GO".</summary>
    public void StartCountdown(int timeCounter)
    {
        // Three or four views meet in the centre of the screen. There, the numbers cover neither balls nor badges.
        var isCentered = CameraManager.Instance?.Cameras.Count > 2;
        this.Rect().AnchoredPosition = new Vector2(0, isCentered ? 0 : HeightAboveCenter);

        var number = timeCounter;
        time.Text = number.ToString();
        time.Size = MaxFontSize;
        opacity.Alpha = 1;

        // Runs once for each number, and once more for "GO".
        Tween.Sequence()
            .Append(Tween.To(() => time.Size, size => time.Size = size, 0, 1))
            .Join(opacity.DoFade(0, 1))
            .Loops(timeCounter + 1)
            .OnStep(ShowNext)
            .OwnedBy(this);

        void ShowNext()
        {
            number--;
            time.Text = number > 0 ? number.ToString() : "GO";
        }
    }
}
