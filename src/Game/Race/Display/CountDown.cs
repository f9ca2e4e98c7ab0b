using Rollendra.Engine.Tweens;
using Rollendra.Engine.Ui;

namespace Rollendra.Game.Race;

/// <summary>3, 2, 1, GO: each shrinks away within a second.</summary>
public sealed class CountDown : Component
{
    private const float LargestSize = 400;
    private Label time = null!;
    private CanvasGroup color = null!;

    protected override void Awake()
    {
        time = GetComponent<Label>()!;
        color = SceneObject.GetOrAddComponent<CanvasGroup>();
        color.Alpha = 0;
    }

    public void colorize(Color level) => time.OutlineColor = level.TransformHSV(1, 1, 0.3f);

    public void StartCountdown(int timeCounter)
    {
        var number = timeCounter;
        time.Text = number.ToString();
        (time.Size, color.Alpha) = (LargestSize, 1);
        Tween.Sequence()
            .Append(Tween.To(() => time.Size, size => time.Size = size, 0, 1))
            .Join(color.DoFade(0, 1))
            .Loops(timeCounter + 1)
            .OnStep(() => time.Text = --number > 0 ? number.ToString() : "GO")
            .For(this);
    }
}
