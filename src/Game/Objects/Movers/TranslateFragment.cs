/*
 * Passes the settings straight through to the bound TranslateTween, so the fragment keeps no copy
 * of them. AddAttributes receives the mover, registers its settings and start input, and builds
 * the two triggers that forward its events.
 */
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Exposes a mover in the level editor: its settings, an input that starts it, and its events for other blocks.</summary>
public abstract class TranslateFragment : BoundFragment<TranslateTween>
{
    /// <summary>
    /// Empty until AddAttributes has run.
    /// </summary>
    private ITrigger[] triggers = [];

    public override IEnumerable<ITrigger> Triggers => triggers;

    public TranslateTween? Translate { get => Bound; set => Bound = value; }

    protected override void AddAttributes(TranslateTween tween)
    {
        // With OneTime set, a second start has no effect, because StartTransition returns early.
        AddAttribute(trigger(_ => tween.StartTransition(), "Start"));
        AddAttribute("autoplay", () => tween.Autoplay, value => tween.Autoplay = value);
        AddAttribute("onetime", () => tween.OneTime, value => tween.OneTime = value);
        AddAttribute("distance", () => tween.Distance, value => tween.Distance = value);
        AddAttribute("duration", () => tween.Duration, value => tween.Duration = value);
        AddAttribute("delay", () => tween.Delay, value => tween.Delay = value);
        AddAttribute("prependInterval", () => tween.PrependInterval, value => tween.PrependInterval = value);
        AddAttribute("appendInterval", () => tween.AppendInterval, value => tween.AppendInterval = value);
        AddAttribute("ease", () => tween.Ease, value => tween.Ease = value);
        AddAttribute("loops", () => tween.Loops, value => tween.Loops = value);
        AddAttribute("yoyo", () => tween.Yoyo, value => tween.Yoyo = value);

        var start = new Trigger(this, "OnStart");
        var step = new Trigger(this, "OnStepComplete");
        tween.OnStartEvent += start.Fire;
        // Fires once per loop for each tween that raises events. A Move with distance (2, 0, 3)
        // under an unrotated parent has two of them, so this fires twice per loop.
        tween.OnStepComplete += step.Fire;
        triggers = [start, step];
    }
}
