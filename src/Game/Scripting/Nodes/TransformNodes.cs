namespace Rollendra.Game.Scripting.Nodes;

public sealed class GetWorldPosition : NodeBase
{
    [Input] public Transform? transform;
    [Output] public Vector3 position;

    public override void Run() => position = Require(transform).Position;
}

/// <summary>Sets the position of an object in the world. Ground that moves a little in each frame carries marbles along.</summary>
public sealed class SetWorldPosition : TransformWriter
{
    [Input] public Transform? transform;
    [Input] public Vector3 position;

    public override void Run()
    {
        if (CheckFinite(position)) PrepareToMove(transform).Position = position;
    }
}

public sealed class GetLocalPosition : NodeBase
{
    [Input] public Transform? transform;
    [Output] public Vector3 position;

    public override void Run() => position = Require(transform).LocalPosition;
}

public sealed class SetLocalPosition : TransformWriter
{
    [Input] public Transform? transform;
    [Input] public Vector3 position;

    public override void Run()
    {
        if (CheckFinite(position)) PrepareToMove(transform).LocalPosition = position;
    }
}

public sealed class SetLocalScale : TransformWriter
{
    [Input] public Transform? transform;
    [Input] public Vector3 scale;

    public override void Run()
    {
        if (CheckFinite(scale)) PrepareToMove(transform).LocalScale = scale;
    }
}

/// <summary>Sets the rotation of an object in the world, as Euler angles in degrees.</summary>
public sealed class SetWorldRotation : TransformWriter
{
    [Input] public Transform? transform;
    [Input] public Vector3 rotation;

    public override void Run()
    {
        if (CheckFinite(rotation)) PrepareToMove(transform).EulerAngles = rotation;
    }
}

/// <summary>Sets the rotation of an object relative to its parent, as Euler angles in degrees.</summary>
public sealed class SetLocalRotation : TransformWriter
{
    [Input] public Transform? transform;
    [Input] public Vector3 rotation;

    public override void Run()
    {
        if (CheckFinite(rotation)) PrepareToMove(transform).LocalEulerAngles = rotation;
    }
}

/// <summary>Sets the Euler angle about the X axis, in degrees, and keeps the other two.</summary>
public sealed class SetLocalRotationX : TransformWriter
{
    [Input] public Transform? transform;
    [Input] public float rotation;

    public override void Run()
    {
        if (CheckFinite(rotation)) PrepareToMove(transform).SetLocalRotationX(rotation);
    }
}

/// <summary>Sets the Euler angle about the Y axis, in degrees, and keeps the other two.</summary>
public sealed class SetLocalRotationY : TransformWriter
{
    [Input] public Transform? transform;
    [Input] public float rotation;

    public override void Run()
    {
        if (CheckFinite(rotation)) PrepareToMove(transform).SetLocalRotationY(rotation);
    }
}

/// <summary>Sets the Euler angle about the Z axis, in degrees, and keeps the other two.</summary>
public sealed class SetLocalRotationZ : TransformWriter
{
    [Input] public Transform? transform;
    [Input] public float rotation;

    public override void Run()
    {
        if (CheckFinite(rotation)) PrepareToMove(transform).SetLocalRotationZ(rotation);
    }
}

/// <summary>Moves an object towards a point during one frame. Speed is in units per second. If negative, the object moves away.</summary>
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

        // The first check prevents a division by zero if the speed is negative.
        var arrives = toTarget.Length == 0 || toTarget.Length <= step;
        moved.Position = arrives ? target : moved.Position + toTarget * (step / toTarget.Length);
    }
}

/// <summary>Returns the direction in which an object faces, as a unit vector.</summary>
public sealed class GetForward : NodeBase
{
    [Input] public Transform? transform;
    [Output] public Vector3 forward;

    public override void Run() => forward = Require(transform).Forward;
}

public sealed class TransformDistance : NodeBase
{
    [Input] public Transform? from;
    [Input] public Transform? to;
    [Output] public float distance;

    public override void Run() => distance = Vector3.Distance(Require(from).Position, Require(to).Position);
}

/// <summary>Returns the distance between two objects along a direction. It's negative if To is behind From.</summary>
public sealed class DistanceInDirection : NodeBase
{
    [Input] public Transform? from;
    [Input] public Transform? to;
    [Input] public Vector3 direction;
    [Output] public float distance;

    public override void Run() => distance = Require(from).Position.DistanceInDirection(Require(to).Position, direction);
}

/// <summary>Base class of nodes that move, rotate or scale an object together with its children.</summary>
public abstract class TransformWriter : NodeBase
{
    /// <summary>Number of children that can be moved for one step of the script's budget.</summary>
    private const int MovedObjectsPerStep = 2;

    /// <summary>Returns the transform after charging the script for its children. Throws if it's null.</summary>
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
