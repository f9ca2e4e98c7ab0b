using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics.Solver;

namespace Rollendra.Engine.Physics;

/// <summary>
/// Makes a dynamic body follow its parent object. Marbles and weightless bodies always move with the parent. Other bodies are carried by
/// the ground below them, so they only have to follow when the parent teleports: ground carries nothing along then.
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

    /// <summary>
    /// Whether the ground carries the body along with the parent. If not, the parent leaves the body behind, also when it teleports.
    /// Assumed to be true until the parent has moved steadily.
    /// </summary>
    private bool isCarried = true;

    /// <summary>Set if the body has to teleport with its parent at the end of the step. It then gets these velocities back.</summary>
    private (Vector3 Velocity, Vector3 AngularVelocity)? velocitiesBeforeTeleport;

    /// <summary>
    /// Moves marbles and weightless bodies with their parent. For other bodies, only decides whether <see cref="EndStep"/> has to teleport
    /// them.
    /// </summary>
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
        previousParentMove = parentMove;

        // When the parent starts suddenly or only moves once per frame, even a carried body can't follow immediately. So only check this
        // during a steady movement, which changes by less than a quarter per step.
        var isSteady = parentMove.Length > MinMovement && change < parentMove.Length / 4;
        if (isSteady) isCarried = MovesAlong(body, parentMove);

        var hasParentTeleported = parentMove.Length > MinTeleportDistance && change > MinTeleportDistance;
        if (isCarried && hasParentTeleported) velocitiesBeforeTeleport = (body.Velocity, body.AngularVelocity);
    }

    /// <summary>Whether the body moves at least a quarter of the parent's distance in the same direction.</summary>
    private static bool MovesAlong(Rigidbody body, Vector3 parentMove)
    {
        var bodyMove = body.Velocity * PhysicsWorld.StepLength;
        return Vector3.Dot(bodyMove, parentMove) > parentMove.LengthSquared / 4;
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
