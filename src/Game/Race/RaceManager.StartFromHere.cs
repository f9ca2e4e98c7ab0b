using Rollendra.Engine.Physics;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

public sealed partial class RaceManager
{
    /// <summary>The cosine of the tilt, some 30 degrees, up to which ground that rocks still carries a marble.</summary>
    private const float LeastUpright = 0.87f;

    /// <summary>An author tries the track from a point that he clicked.</summary>
    private void PlaceForTry(GameEntity ball, Vector3 clicked)
    {
        Place(ball, clicked + Vector3.Up * ball.GetComponent<Ball>()!.Radius);
        StartRoutine(TakeStartAlong(ball));
        StartRoutine(HoldAtStart(ball));
    }

    /// <summary>A ferry moves on before the race, and while the ball is dead. Its place goes along until a checkpoint counts.</summary>
    private static IEnumerator<Wait> TakeStartAlong(GameEntity ball)
    {
        var checkpoints = ball.GetComponent<CheckpointManager>()!;
        var start = checkpoints.LastValid;
        if (!Casts.Ray(start.Position, Vector3.Down, out var ground, 2 * ball.GetComponent<Ball>()!.Radius)) yield break;

        // Without its scale, which may be 0 on an axis.
        var block = ground.Collider.Transform;
        var clicked = start.Position;
        var spot = block.Rotation.Inverse * (clicked - block.Position);
        var up = block.Rotation.Inverse * Vector3.Up;
        while (checkpoints.LastValid == start)
        {
            // Not with a loose crate, which may fall, nor with a log that rolls: its top would soon be below.
            var isCarried = (block.Rotation * up).y > LeastUpright && ground.Collider.Body is not { IsKinematic: false };
            checkpoints.LastValid = start = start with { Position = isCarried ? block.Position + block.Rotation * spot : clicked };
            yield return Wait.EndOfStep;
        }
    }

    /// <summary>On a slope a ball would roll away before the race begins. One that gives up by then is let go when it is back.</summary>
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
