using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Objects;

/// <summary>Slides a block along a way that is measured in its parent's directions.</summary>
public sealed class Move : TranslateTween
{
    /// <summary>What a turned parent's rounding errors leave on an axis along which nothing moves, for each unit of the way.</summary>
    private const float Noise = 1e-5f;

    private bool started;

    /// <summary>One for each axis that the author gave. A turned parent spreads the way over more, and a switch would flip twice.</summary>
    protected override int TellingTweens => Enumerable.Range(0, 3).Count(axis => Distance[axis] != 0);

    protected override void Start()
    {
        started = true;
        translateData.value = translateData.Ground.Trace(Transform.Position);
        base.Start();
    }

    protected override IEnumerable<Tween> getTween()
    {
        var ground = translateData.Ground;
        var place = ground.Trace(Transform.Position);

        // A trigger may start a block that has been hidden from the beginning.
        if (!started) translateData.value = place;
        var way = ground.TraceTurn(Transform.Parent?.Rotation ?? Quaternion.Identity) * Distance;
        for (var axis = 0; axis < 3; axis++)
            if (MathF.Abs(way[axis]) > Noise * way.Length) yield return Slide(axis, place[axis] + way[axis]);
    }

    private Tween Slide(int axis, float end) => Tween.To(
        () => translateData.value[axis],
        value =>
        {
            translateData.value[axis] = value;
            rigi.MoveTo(translateData.Ground.Carry(translateData.value), Transform.Rotation);
        },
        end,
        TravelTime).Eased(Ease.Linear);
}
