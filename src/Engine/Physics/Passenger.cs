using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics.Solver;

namespace Rollendra.Engine.Physics;

/// <summary>
/// Makes a dynamic body follow its parent object. A loose body with weight is already carried by the ground below it, and would move twice
/// as far. So it only follows if the parent teleports, unless the parent has left it behind before.
/// </summary>
internal sealed class Passenger
{
    /// <summary>
    /// The parent has teleported if it moves farther than this in a step, and its movement has also changed by more than this.
    /// </summary>
    private const float MinTeleportDistance = 0.1f;

    /// <summary>Smaller movements per step are treated as rounding errors.</summary>
    private const float MinMovement = 0.001f;

    /// <summary>How the parent would have moved the body in the previous step if the body were fixed to it.</summary>
    private Vector3 previousParentMove;

    /// <summary>Whether the ground carried the body along when the parent last moved steadily. True until then.</summary>
    private bool isCarried = true;

    /// <summary>Set if the body has to teleport with its parent at the end of the step. It then gets these velocities back.</summary>
    private (Vector3 Velocity, Vector3 AngularVelocity)? velocitiesBeforeTeleport;

    /// <summary>Moves marbles and weightless bodies with their parent. Finds out whether other bodies have to teleport with it.</summary>
    public void BeginStep(Rigidbody body, DrawnPose pose)
    {
        var solverBody = body.SolverBody!;
        var hasWeight = solverBody.Acceleration.LengthSquared() != 0;
        if (solverBody is not LooseBody || !hasWeight)
        {
            if (Vector3.Distance(pose.WorldPosition, solverBody.Origin) > MinMovement) body.PlaceSolverBody();
            return;
        }

        // Measure at the centre of mass. The body's origin may be on the parent's axis of rotation, where nothing moves.
        var parentMove = pose.WorldPosition + pose.WorldRotation * (Vector3)solverBody.Center - (Vector3)solverBody.Position;
        var change = Vector3.Distance(parentMove, previousParentMove);

        // Only a steady movement, which changes by less than a quarter per step, shows whether the body is carried. Nothing can follow
        // immediately when the parent starts, or if it only moves once per frame.
        var isSteady = parentMove.Length > MinMovement && change < parentMove.Length / 4;
        if (isSteady)
        {
            // The body is carried if it moves at least a quarter of the parent's distance in the same direction.
            var bodyMove = body.Velocity * PhysicsWorld.StepLength;
            isCarried = Vector3.Dot(bodyMove, parentMove) > parentMove.LengthSquared / 4;
        }

        var hasParentTeleported = MathF.Min(parentMove.Length, change) > MinTeleportDistance;
        if (isCarried && hasParentTeleported) velocitiesBeforeTeleport = (body.Velocity, body.AngularVelocity);
        previousParentMove = parentMove;
    }

    /// <summary>
    /// Teleports the body with its parent if necessary. This has to wait until the ground has reached its new pose as well. Otherwise, the
    /// ground would hit the body on the way.
    /// </summary>
    public void EndStep(Rigidbody body)
    {
        if (velocitiesBeforeTeleport is not { } velocities) return;
        velocitiesBeforeTeleport = null;
        body.PlaceSolverBody();
        (body.Velocity, body.AngularVelocity) = velocities;
    }

    /// <summary>
    /// Whether a parent has teleported in this step. The body must not be interpolated then: its previous pose is relative to the parent,
    /// so the interpolation would start at the parent's new place.
    /// </summary>
    public bool HasTeleportedParent(Rigidbody body)
    {
        if (previousParentMove.Length <= MinTeleportDistance) return false;
        for (var parent = body.Transform.Parent; parent is not null; parent = parent.Parent)
            if (parent.GetComponent<Rigidbody>() is { HasTeleported: true }) return true;
        return false;
    }
}
