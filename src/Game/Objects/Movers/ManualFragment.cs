using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Offers a manual mover to level authors; the value of another block's trigger moves it.</summary>
public abstract class ManualFragment : ListedFragment
{
    [Stored] private ManualMover? mover;
    private ValueTrigger<float>? source;

    protected override void Awake() => Bind();

    private void Bind()
    {
        if (mover is not { } bound) return;
        Offer<ValueTrigger<float>>(new(() => source!, Connect, "Value"));
        Offer("distance", () => bound.Distance, value => bound.Distance = value);
        Offer("ease", () => bound.Ease, value => bound.Ease = value);
    }

    private void Connect(ValueTrigger<float> next)
    {
        if (source is not null) source.OnValueChanged -= Follow;
        source = next;
        next.OnValueChanged += Follow;
    }

    private void Follow(float value)
    {
        if (mover is { IsAlive: true }) mover.Value = value;
    }

    protected static Component Add<TMover, TFragment>(SceneObject block)
        where TMover : ManualMover, new() where TFragment : ManualFragment, new()
    {
        var mover = block.AddComponent<TMover>();
        var fragment = block.AddComponent<TFragment>();
        fragment.mover = mover;
        fragment.Bind();
        return mover;
    }
}

public sealed class MoveManualFragment : ManualFragment
{
    public override string Name => "movemanual";

    public static Component Add(SceneObject block) => Add<MoveManual, MoveManualFragment>(block);
}

public sealed class RotateManualFragment : ManualFragment
{
    public override string Name => "rotatemanual";

    public static Component Add(SceneObject block) => Add<RotateManual, RotateManualFragment>(block);
}
