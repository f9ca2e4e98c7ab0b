using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics.Solver;

namespace Rollendra.Engine.Physics;

/// <summary>
/// Takes a body along when the object that it stands below moves. A loose thing with weight is carried by what it lies on, and
/// would be twice as fast: it goes along only with a jump, and only if it hasn't been left behind before.
/// </summary>
internal sealed class Passenger
{
    /// <summary>A parent whose way changes by more from one step to the next jumps: what lies on it could not follow.</summary>
    private const float ShortestJump = 0.1f;

    /// <summary>How far the parent would have taken it in the last step.</summary>
    private Vector3 lastWay;

    /// <summary>It went along when the parent last moved, and wasn't left behind.</summary>
    private bool rides = true;

    /// <summary>Its motion when the parent jumps in this step and takes it along.</summary>
    private (Vector3 Velocity, Vector3 AngularVelocity)? jump;

    public void BeginStep(Rigidbody body, DrawnPose pose)
    {
        var solved = body.Solved!;
        if (solved is not LooseBody || solved.Pull.LengthSquared() == 0)
        {
            if (Vector3.Distance(pose.WorldPosition, solved.Origin) > 0.001f) body.Place();
            return;
        }

        // Of its middle, since a corner may lie on the axis about which the parent turns.
        var way = pose.WorldPosition + pose.WorldRotation * (Vector3)solved.Center - (Vector3)solved.Position;
        var change = Vector3.Distance(way, lastWay);

        // Only a steady way tells: nothing keeps up at once with a parent that sets off, or that the frames move in jerks.
        if (way.Length > 0.001f && change < way.Length / 4)
            rides = Vector3.Dot(body.Velocity * PhysicsWorld.StepLength, way) > way.LengthSquared / 4;
        if (rides && MathF.Min(way.Length, change) > ShortestJump) jump = (body.Velocity, body.AngularVelocity);
        lastWay = way;
    }

    /// <summary>It jumps only now that the ground is there too: on its way that would have come through the thing.</summary>
    public void EndStep(Rigidbody body)
    {
        if (jump is not { } motion) return;
        jump = null;
        body.Place();
        (body.Velocity, body.AngularVelocity) = motion;
    }

    /// <summary>The jump of a parent isn't drawn on its way, so what it leaves behind must not be drawn on the way back either.</summary>
    public bool HasJumpingParent(Rigidbody body)
    {
        if (lastWay.Length <= ShortestJump) return false;
        for (var parent = body.Transform.Parent; parent is not null; parent = parent.Parent)
            if (parent.GetComponent<Rigidbody>() is { HasJumped: true }) return true;
        return false;
    }
}
