using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Exposes a mover in the level editor: its settings, an input that starts it, and its events for other blocks.</summary>
public abstract class TranslateFragment : BoundFragment<TranslateTween>
{
    private ITrigger[] triggers = [];

    public override IEnumerable<ITrigger> Triggers => triggers;

    public TranslateTween? Translate { get => Bound; set => Bound = value; }

    protected override void Offer(TranslateTween tween)
    {
        Offer(trigger(_ => tween.StartTransition(), "Start"));
        Offer("autoplay", () => tween.Autoplay, value => tween.Autoplay = value);
        Offer("onetime", () => tween.OneTime, value => tween.OneTime = value);
        Offer("distance", () => tween.Distance, value => tween.Distance = value);
        Offer("duration", () => tween.Duration, value => tween.Duration = value);
        Offer("delay", () => tween.Delay, value => tween.Delay = value);
        Offer("prependInterval", () => tween.PrependInterval, value => tween.PrependInterval = value);
        Offer("appendInterval", () => tween.AppendInterval, value => tween.AppendInterval = value);
        Offer("ease", () => tween.Ease, value => tween.Ease = value);
        Offer("loops", () => tween.Loops, value => tween.Loops = value);
        Offer("yoyo", () => tween.Yoyo, value => tween.Yoyo = value);

        var start = new Trigger(this, "OnStart");
        var step = new Trigger(this, "OnStepComplete");
        tween.OnStartEvent += start.Fire;
        tween.OnStepComplete += step.Fire;
        triggers = [start, step];
    }
}
