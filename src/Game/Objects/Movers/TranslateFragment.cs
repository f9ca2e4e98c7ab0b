using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Offers a mover's settings to level authors, lets a trigger start it, and tells when it starts and has made a pass.</summary>
public abstract class TranslateFragment : BlockFragment
{
    private readonly List<IBlockAttribute> attributes = [];
    private readonly List<ITrigger> triggers = [];
    [Stored] private TranslateTween? translate;

    public override IEnumerable<IBlockAttribute> Attributes => attributes;
    public override IEnumerable<ITrigger> Triggers => triggers;

    public TranslateTween? Translate
    {
        get => translate;
        set
        {
            translate = value;
            Bind();
        }
    }

    protected override void Awake() => Bind();

    private void Bind()
    {
        attributes.Clear();
        triggers.Clear();
        if (translate is not { } tween) return;

        Offer(trigger(_ => tween.StartTransition(), "Start"));
        Offer<bool>(new(() => tween.Autoplay, value => tween.Autoplay = value, "autoplay"));
        Offer<bool>(new(() => tween.OneTime, value => tween.OneTime = value, "onetime"));
        Offer<Vector3>(new(() => tween.Distance, value => tween.Distance = value, "distance"));
        Offer<float>(new(() => tween.Duration, value => tween.Duration = value, "duration"));
        Offer<float>(new(() => tween.Delay, value => tween.Delay = value, "delay"));
        Offer<float>(new(() => tween.PrependInterval, value => tween.PrependInterval = value, "prependInterval"));
        Offer<float>(new(() => tween.AppendInterval, value => tween.AppendInterval = value, "appendInterval"));
        Offer<Ease>(new(() => tween.Ease, value => tween.Ease = value, "ease"));
        Offer<int>(new(() => tween.Loops, value => tween.Loops = value, "loops"));
        Offer<bool>(new(() => tween.Yoyo, value => tween.Yoyo = value, "yoyo"));

        var (start, step) = (new Trigger(this, "OnStart"), new Trigger(this, "OnStepComplete"));
        tween.OnStartEvent += start.Fire;
        tween.OnStepComplete += step.Fire;
        triggers.AddRange([start, step]);
    }

    private void Offer<T>(BlockAttribute<T> attribute)
    {
        sync(attribute);
        attributes.Add(attribute);
    }

    /// <summary>Adds a mover to a block, with the fragment that offers it.</summary>
    protected static Component Add<TMover, TFragment>(SceneObject block)
        where TMover : TranslateTween, new() where TFragment : TranslateFragment, new()
    {
        var mover = block.AddComponent<TMover>();
        block.AddComponent<TFragment>().Translate = mover;
        return mover;
    }
}

public sealed class MoveFragment : TranslateFragment
{
    public override string Name => "move";

    public static Component Add(SceneObject block) => Add<Move, MoveFragment>(block);
}

public sealed class RotateFragment : TranslateFragment
{
    public override string Name => "rotate";

    public static Component Add(SceneObject block) => Add<Rotate, RotateFragment>(block);
}
