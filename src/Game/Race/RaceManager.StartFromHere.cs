using Rollendra.Engine.Physics;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

public sealed partial class RaceManager
{
    /// <summary>The cosine of the largest tilt, some 30 degrees, at which rocking ground still carries a marble.</summary>
    private const float MinUprightCosine = 0.87f;

    /// <summary>Puts the ball where an author clicked, to try the track from there.</summary>
    private void PlaceForTry(GameEntity ball, Vector3 clicked)
    {
        Place(ball, clicked + Vector3.Up * ball.GetComponent<Ball>()!.Radius);
        StartRoutine(MoveReturnPointWithGround(ball));
        StartRoutine(HoldAtStart(ball));
    }

    /// <summary>
    /// The ball may start on a moving platform, which goes on before the race and while the ball is dead. Until a checkpoint counts, the
    /// position where the ball comes back moves along with the platform.
    /// </summary>
    private static IEnumerator<Wait> MoveReturnPointWithGround(GameEntity ball)
    {
        var checkpoints = ball.GetComponent<CheckpointManager>()!;
        var returnPoint = checkpoints.LastValid;
        var clicked = returnPoint.Position;
        if (!Casts.Ray(clicked, Vector3.Down, out var ground, 2 * ball.GetComponent<Ball>()!.Radius)) yield break;

        // Calculated without the block's scale, which may be 0 on an axis.
        var block = ground.Collider.Transform;
        var positionOnBlock = block.Rotation.Inverse * (clicked - block.Position);
        var upOnBlock = block.Rotation.Inverse * Vector3.Up;

        // As soon as a checkpoint counts, it replaces the position that was set here last.
        while (checkpoints.LastValid == returnPoint)
        {
            // The position doesn't move along with a loose crate, which may fall, nor with a rolling log, whose top would soon be below.
            var isUpright = (block.Rotation * upOnBlock).y > MinUprightCosine;
            var isLoose = ground.Collider.Body is { IsKinematic: false };
            var position = isUpright && !isLoose ? block.Position + block.Rotation * positionOnBlock : clicked;
            returnPoint = returnPoint with { Position = position };
            checkpoints.LastValid = returnPoint;
            yield return Wait.EndOfStep;
        }
    }

    /// <summary>
    /// Holds the ball until the race begins, because it would roll away on a slope. If the player gives up just before, it is held until it
    /// has come back.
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
