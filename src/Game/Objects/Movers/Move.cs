using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Objects;

/// <summary>Moves a block by a distance that is given along its parent's axes.</summary>
public sealed class Move : TranslateTween
{
    /// <summary>
    /// Offsets below this fraction of the distance count as 0. Under a rotated parent, rounding errors leave small values on axes along
    /// which nothing moves.
    /// </summary>
    private const float RoundingError = 1e-5f;

    private bool started;

    /// <summary>
    /// The events are raised once for each axis on which the author set a distance. Under a rotated parent there may be more tweens than
    /// that. If all of them raised the events, connected blocks would react too often.
    /// </summary>
    protected override int EventTweenCount => Enumerable.Range(0, 3).Count(axis => Distance[axis] != 0);

    protected override void Start()
    {
        started = true;
        translateData.value = translateData.Ground.FromWorld(Transform.Position);
        base.Start();
    }

    /// <summary>
    /// Creates one tween for each axis along which the block moves. Each changes only its own part of the position, so several can run at
    /// once.
    /// </summary>
    protected override IEnumerable<Tween> getTween()
    {
        // All positions and rotations are in the space of the ground, which moves with the block's parent.
        var ground = translateData.Ground;
        var start = ground.FromWorld(Transform.Position);

        // A trigger can start the mover of a hidden block, whose Start() hasn't run yet.
        if (!started) translateData.value = start;
        var parentRotation = ground.RotationFromWorld(Transform.Parent?.Rotation ?? Quaternion.Identity);
        var offset = parentRotation * Distance;
        for (var axis = 0; axis < 3; axis++)
            if (MathF.Abs(offset[axis]) > RoundingError * offset.Length) yield return MoveAlong(axis, start[axis] + offset[axis]);
    }

    private Tween MoveAlong(int axis, float end) => Tween.To(
        () => translateData.value[axis],
        value =>
        {
            translateData.value[axis] = value;
            rigi.MoveTo(translateData.Ground.ToWorld(translateData.value), Transform.Rotation);
        },
        end,
        TravelTime).Eased(Ease.Linear);
}
