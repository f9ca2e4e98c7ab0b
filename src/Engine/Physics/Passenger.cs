using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics.Solver;

namespace Rollendra.Engine.Physics;

/// <summary>
/// Moves a body along with its parent object. A loose body with weight is already carried by what it lies on, and would move twice as far.
/// So it is only taken along if the parent jumps, and only if it hasn't been left behind before.
/// </summary>
internal sealed class Passenger
{
    /// <summary>
    /// If the parent's movement changes by more than this from one step to the next, it counts as a jump:
    /// what lies on the parent couldn't follow.
    /// </summary>
    private const float MinJump = 0.1f;

    /// <summary>Shorter movements in a step are taken for rounding.</summary>
    private const float MinMovement = 0.001f;

    /// <summary>How far the parent would have taken the body in the last step.</summary>
    private Vector3 lastParentMove;

    /// <summary>Whether the body kept up when the parent last moved steadily.</summary>
    private bool keepsUp = true;

    /// <summary>The body's velocities, to be restored after it has jumped with its parent; null if it doesn't jump in this step.</summary>
    private (Vector3 Velocity, Vector3 AngularVelocity)? velocitiesBeforeJump;

    /// <summary>Takes the body along if that needs no jump. Otherwise, notes whether it has to jump at the end of the step.</summary>
    public void BeginStep(Rigidbody body, DrawnPose pose)
    {
        var solverBody = body.SolverBody!;
        var hasWeight = solverBody.Acceleration.LengthSquared() != 0;
        if (solverBody is not LooseBody || !hasWeight)
        {
            if (Vector3.Distance(pose.WorldPosition, solverBody.Origin) > MinMovement) body.PlaceSolverBody();
            return;
        }

        // Measured at the body's mass centre, because its origin may lie on the axis about which the parent turns.
        var parentMove = pose.WorldPosition + pose.WorldRotation * (Vector3)solverBody.Center - (Vector3)solverBody.Position;
        var change = Vector3.Distance(parentMove, lastParentMove);

        // Only a steady movement shows whether the body keeps up: nothing follows at once if the parent sets
        // off or is moved in jerks, once a frame.
        var isSteady = parentMove.Length > MinMovement && change < parentMove.Length / 4;
        if (isSteady)
        {
            // The body keeps up if it goes more than a quarter as far in the same direction.
            var bodyMove = body.Velocity * PhysicsWorld.StepLength;
            keepsUp = Vector3.Dot(bodyMove, parentMove) > parentMove.LengthSquared / 4;
        }

        if (keepsUp && MathF.Min(parentMove.Length, change) > MinJump) velocitiesBeforeJump = (body.Velocity, body.AngularVelocity);
        lastParentMove = parentMove;
    }

    /// <summary>
    /// Lets the body jump after the step, when the ground has arrived too. Before, the ground would have
    /// passed through the body on its way.
    /// </summary>
    public void EndStep(Rigidbody body)
    {
        if (velocitiesBeforeJump is not { } velocities) return;
        velocitiesBeforeJump = null;
        body.PlaceSolverBody();
        (body.Velocity, body.AngularVelocity) = velocities;
    }

    /// <summary>
    /// Whether a parent has jumped in this step. The parent is drawn at its new place at once, so a body that it leaves behind must not be
    /// interpolated either: the body would seem to travel back from there.
    /// </summary>
    public bool HasJumpingParent(Rigidbody body)
    {
        if (lastParentMove.Length <= MinJump) return false;
        for (var parent = body.Transform.Parent; parent is not null; parent = parent.Parent)
            if (parent.GetComponent<Rigidbody>() is { HasJumped: true }) return true;
        return false;
    }
}
