using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Objects;

/// <summary>Moves a block by a distance that is given along its parent's axes.</summary>
public sealed class Move : TranslateTween
{
    /// <summary>
    /// A tolerance, as a fraction of the way. Below a rotated parent, rounding errors leave small values on axes along which nothing moves.
    /// </summary>
    private const float RoundingError = 1e-5f;

    private bool started;

    /// <summary>
    /// One for each axis on which the author set a distance. Below a rotated parent, the block may move along more axes. If all of them
    /// raised the events, a switch would flip twice.
    /// </summary>
    protected override int TweensWithEvents => Enumerable.Range(0, 3).Count(axis => Distance[axis] != 0);

    protected override void Start()
    {
        started = true;
        translateData.value = translateData.Ground.UndoCarry(Transform.Position);
        base.Start();
    }

    /// <summary>One tween for each axis along which the block moves.</summary>
    protected override IEnumerable<Tween> getTween()
    {
        var ground = translateData.Ground;
        var start = ground.UndoCarry(Transform.Position);

        // Start hasn't run yet if a trigger starts a block that was hidden from the beginning.
        if (!started) translateData.value = start;
        var parentRotation = ground.UndoCarryRotation(Transform.Parent?.Rotation ?? Quaternion.Identity);
        var offset = parentRotation * Distance;
        for (var axis = 0; axis < 3; axis++)
            if (MathF.Abs(offset[axis]) > RoundingError * offset.Length) yield return MoveAlong(axis, start[axis] + offset[axis]);
    }

    /// <summary>Each axis has a tween of its own. It changes only its part of the position, so several can run together.</summary>
    private Tween MoveAlong(int axis, float end) => Tween.To(
        () => translateData.value[axis],
        value =>
        {
            translateData.value[axis] = value;
            rigi.MoveTo(translateData.Ground.Carry(translateData.value), Transform.Rotation);
        },
        end,
        TravelTime).Eased(Ease.Linear);
}
