using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Race;

/// <summary>3, 2, 1, GO: each shrinks away within a second.</summary>
public sealed class CountDown : Component, IView
{
    private const float LargestSize = 400;
    private Label time = null!;
    private CanvasGroup color = null!;

    void IView.Build() => color = this.At(Corner.Center, 0, 256, 1200, 500)
        .Holds(time = Text("", Style.Countdown, align: TextAlign.Center).Fill())
        .Fading(alpha: 0);

    public void colorize(Color level) => time.OutlineColor = level.TransformHSV(1, 1, 0.3f);

    public void StartCountdown(int timeCounter)
    {
        var number = timeCounter;
        time.Text = number.ToString();
        time.Size = LargestSize;
        color.Alpha = 1;
        Tween.Sequence()
            .Append(Tween.To(() => time.Size, size => time.Size = size, 0, 1))
            .Join(color.DoFade(0, 1))
            .Loops(timeCounter + 1)
            .OnStep(() => time.Text = --number > 0 ? number.ToString() : "GO")
            .For(this);
    }
}
