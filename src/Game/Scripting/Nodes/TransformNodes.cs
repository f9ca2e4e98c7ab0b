namespace Rollendra.Game.Scripting.Nodes;

/// <summary>Where an object stands in the world.</summary>
public sealed class GetWorldPosition : NodeBase
{
    [Input] public Transform? transform;
    [Output] public Vector3 position;

    public override void Run() => position = Require(transform).Position;
}

/// <summary>Puts an object at a place in the world. Ground that is moved a little in each frame carries marbles along.</summary>
public sealed class SetWorldPosition : TransformWriter
{
    [Input] public Transform? transform;
    [Input] public Vector3 position;

    public override void Run()
    {
        if (CheckFinite(position)) PrepareToMove(transform).Position = position;
    }
}

/// <summary>The position of an object relative to its parent.</summary>
public sealed class GetLocalPosition : NodeBase
{
    [Input] public Transform? transform;
    [Output] public Vector3 position;

    public override void Run() => position = Require(transform).LocalPosition;
}

/// <summary>Sets the position of an object relative to its parent.</summary>
public sealed class SetLocalPosition : TransformWriter
{
    [Input] public Transform? transform;
    [Input] public Vector3 position;

    public override void Run()
    {
        if (CheckFinite(position)) PrepareToMove(transform).LocalPosition = position;
    }
}

/// <summary>Sets the size of an object along its own three axes.</summary>
public sealed class SetLocalScale : TransformWriter
{
    [Input] public Transform? transform;
    [Input] public Vector3 scale;

    public override void Run()
    {
        if (CheckFinite(scale)) PrepareToMove(transform).LocalScale = scale;
    }
}

/// <summary>Sets the rotation of an object in the world, in degrees about X, Y and Z.</summary>
public sealed class SetWorldRotation : TransformWriter
{
    [Input] public Transform? transform;
    [Input] public Vector3 rotation;

    public override void Run()
    {
        if (CheckFinite(rotation)) PrepareToMove(transform).EulerAngles = rotation;
    }
}

/// <summary>Sets the rotation of an object relative to its parent, in degrees about X, Y and Z.</summary>
public sealed class SetLocalRotation : TransformWriter
{
    [Input] public Transform? transform;
    [Input] public Vector3 rotation;

    public override void Run()
    {
        if (CheckFinite(rotation)) PrepareToMove(transform).LocalEulerAngles = rotation;
    }
}

/// <summary>Tips an object forward: sets its angle about X in degrees and keeps the other two.</summary>
public sealed class SetLocalRotationX : TransformWriter
{
    [Input] public Transform? transform;
    [Input] public float rotation;

    public override void Run()
    {
        if (CheckFinite(rotation)) PrepareToMove(transform).SetLocalRotationX(rotation);
    }
}

/// <summary>Turns an object like a roundabout: sets its angle about Y in degrees and keeps the other two.</summary>
public sealed class SetLocalRotationY : TransformWriter
{
    [Input] public Transform? transform;
    [Input] public float rotation;

    public override void Run()
    {
        if (CheckFinite(rotation)) PrepareToMove(transform).SetLocalRotationY(rotation);
    }
}

/// <summary>Tips an object sideways: sets its angle about Z in degrees and keeps the other two.</summary>
public sealed class SetLocalRotationZ : TransformWriter
{
    [Input] public Transform? transform;
    [Input] public float rotation;

    public override void Run()
    {
        if (CheckFinite(rotation)) PrepareToMove(transform).SetLocalRotationZ(rotation);
    }
}

/// <summary>
/// Moves an object towards a point, as far as it gets in one frame, but never past the point. Speed is in units per second; if it's
/// negative, the object moves away.
/// </summary>
public sealed class MoveTowards : TransformWriter
{
    [Input] public Transform? transform;
    [Input] public Vector3 target;
    [Input] public float speed;

    public override void Run()
    {
        var moved = PrepareToMove(transform);
        if (!CheckFinite(target) || !CheckFinite(speed)) return;

        var toTarget = target - moved.Position;
        var step = speed * Clock.Delta;
        var arrives = toTarget.Length == 0 || toTarget.Length <= step;
        moved.Position = arrives ? target : moved.Position + toTarget * (step / toTarget.Length);
    }
}

/// <summary>The direction in which an object faces, with a length of 1.</summary>
public sealed class GetForward : NodeBase
{
    [Input] public Transform? transform;
    [Output] public Vector3 forward;

    public override void Run() => forward = Require(transform).Forward;
}

/// <summary>The distance between two objects.</summary>
public sealed class TransformDistance : NodeBase
{
    [Input] public Transform? from;
    [Input] public Transform? to;
    [Output] public float distance;

    public override void Run() => distance = Vector3.Distance(Require(from).Position, Require(to).Position);
}

/// <summary>Measures along a direction how far To is ahead of From. The result is negative if To lies behind.</summary>
public sealed class DistanceInDirection : NodeBase
{
    [Input] public Transform? from;
    [Input] public Transform? to;
    [Input] public Vector3 direction;
    [Output] public float distance;

    public override void Run() => distance = Require(from).Position.DistanceInDirection(Require(to).Position, direction);
}

/// <summary>The base of nodes that move, turn or scale an object, and with it all that hangs below.</summary>
public abstract class TransformWriter : NodeBase
{
    /// <summary>Every two objects that are moved along count as one step.</summary>
    private const int MovedObjectsPerStep = 2;

    /// <summary>Returns the transform, and counts the objects below it as work. Throws if there is no transform.</summary>
    protected Transform PrepareToMove(Transform? transform)
    {
        var moved = Require(transform);
        if (moved.ChildCount > 0) SpendSteps(CountDescendants(moved) / MovedObjectsPerStep);
        return moved;
    }

    private static int CountDescendants(Transform parent)
    {
        var count = parent.ChildCount;
        for (var i = 0; i < parent.ChildCount; i++) count += CountDescendants(parent.GetChild(i));
        return count;
    }
}
