using Rollendra.Engine.Physics;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

public sealed partial class RaceManager
{
    /// <summary>Cosine of the maximum tilt (about 30 degrees) at which a ball can still respawn on moving ground.</summary>
    private const float MinUprightCosine = 0.87f;

    /// <summary>Places the ball for a test run from the editor.</summary>
    /// <param name="ground">The point on the ground that was clicked in the editor.</param>
    private void PlaceForTest(GameEntity ball, Vector3 ground)
    {
        Place(ball, ground + Vector3.Up * ball.GetComponent<Ball>()!.Radius);
        StartRoutine(MoveReturnPointWithGround(ball));
        StartRoutine(HoldAtStart(ball));
    }

    /// <summary>
    /// Moves the respawn position along with the ground, in case the ball starts on a moving platform. Ends when the ball reaches its first
    /// checkpoint.
    /// </summary>
    private static IEnumerator<Wait> MoveReturnPointWithGround(GameEntity ball)
    {
        var checkpoints = ball.GetComponent<CheckpointManager>()!;
        var returnPoint = checkpoints.LastValid;
        var startPosition = returnPoint.Position;
        if (!Casts.Ray(startPosition, Vector3.Down, out var ground, 2 * ball.GetComponent<Ball>()!.Radius)) yield break;

        // Convert to the block's local space, but ignore its scale, which may be 0 on an axis.
        var block = ground.Collider.Transform;
        var localPosition = block.Rotation.Inverse * (startPosition - block.Position);
        var localUp = block.Rotation.Inverse * Vector3.Up;

        // A checkpoint replaces LastValid, which ends this loop.
        while (checkpoints.LastValid == returnPoint)
        {
            // Don't follow ground that can't carry the ball: loose objects, which may fall, and ground that has tilted too far.
            var isUpright = (block.Rotation * localUp).y > MinUprightCosine;
            var isLoose = ground.Collider.Body is { IsKinematic: false };
            var position = isUpright && !isLoose ? block.Position + block.Rotation * localPosition : startPosition;
            returnPoint = returnPoint with { Position = position };
            checkpoints.LastValid = returnPoint;
            yield return Wait.EndOfStep;
        }
    }

    /// <summary>
    /// Holds the ball in place until the race starts, because it would roll away on a slope. If the ball is dead at that moment, it is held
    /// until it respawns.
    /// </summary>
    private IEnumerator<Wait> HoldAtStart(GameEntity ball)
    {
        var body = ball.GetComponent<Rigidbody>()!;
        body.IsKinematic = true;
        body.DetectCollisions = false;
        while (!raceInProgress || !ball.Alive)
        {
            ball.Transform.Position = ball.GetComponent<CheckpointManager>()!.LastValidPosition;
            yield return Wait.EndOfStep;
        }

        body.DetectCollisions = true;
        body.IsKinematic = false;
    }
}
