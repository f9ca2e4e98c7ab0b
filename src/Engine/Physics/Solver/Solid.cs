using System.Numerics;
using Jitter2.Collision;
using Jitter2.LinearMath;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>What the solver knows about one collider: its shape and where it is.</summary>
internal sealed class Solid(int id, Collider owner, CollisionShape shape) : IDynamicTreeProxy, IRayCastable
{
    /// <summary>
    /// The margin round moving things in the search tree, so that they can move a little before the tree has to be updated.
    /// </summary>
    private const float TreeMargin = 0.3f;

    /// <summary>Counts up from the first solid of a world, so it orders pairs the same way in every run.</summary>
    public readonly int Id = id;

    public readonly Collider Owner = owner;

    public CollisionShape Shape { get; set; } = shape;
    public Vector3 Position { get; private set; }
    public Quaternion Orientation { get; private set; } = Quaternion.Identity;

    /// <summary>The ball or crate that the solid is a part of; null for ground.</summary>
    public MovingBody? Body;

    /// <summary>Null until the ground moves for the first time.</summary>
    public GroundMotion? Motion;

    /// <summary>A volume that reports what is inside and stops nothing.</summary>
    public bool IsTrigger;

    /// <summary>
    /// The <see cref="Rigidbody"/> to which the solid belongs, even a kinematic one. Messages are only sent if at
    /// least one of the two solids has one.
    /// </summary>
    public Rigidbody? Rigidbody;

    /// <summary>If false, the solid touches nothing, and only casts find it.</summary>
    public bool Touchable;

    public bool Removed;

    /// <summary>The search tree that contains the solid.</summary>
    public DynamicTree? Tree;

    /// <summary>Whether the solid has been through a step in its place. Before that, ground carries nothing along.</summary>
    public bool Settled;

    /// <summary>Whether the next step has to check again which triggers the solid is in.</summary>
    public bool NeedsTriggerCheck;

    /// <summary>The last step in which the solid was moved, made or changed.</summary>
    public int ChangedInStep;

    public Surface Surface => Owner.Surface;

    public int Layer => Owner.SceneObject.Layer;

    /// <summary>Whether the solid is a ball that belongs to a body, even to a kinematic one.</summary>
    public bool IsMarble => Rigidbody is not null && Shape is BallShape;

    /// <summary>Shards and marbles ignore each other, because shards would only push the marbles off their way.</summary>
    public bool Ignores(Solid other) =>
        (Layer == BuiltInLayers.Debris && other.IsMarble) || (other.Layer == BuiltInLayers.Debris && IsMarble);

    public Vector3 Velocity => Body?.Velocity ?? Motion?.Velocity ?? default;

    public Vector3 AngularVelocity => Body?.AngularVelocity ?? Motion?.AngularVelocity ?? default;

    /// <summary>How fast the solid moves at a point of the world, rotation included.</summary>
    public Vector3 VelocityAt(Vector3 point)
    {
        if (Body != null) return Body.Velocity + Vector3.Cross(Body.AngularVelocity, point - Body.Position);
        return Motion == null ? default : Motion.Velocity + Vector3.Cross(Motion.AngularVelocity, point - Position);
    }

    /// <summary>
    /// The box under which the search tree knows the solid. Larger than needed for things that move, so that few moves change the tree.
    /// </summary>
    public JBoundingBox WorldBoundingBox { get; private set; }

    public JBoundingBox ExactBox => Shape.BoxAt(Position, Orientation);

    public void SetPose(Vector3 position, Quaternion orientation)
    {
        Position = position;
        Orientation = orientation;
    }

    /// <summary>Makes the box in the search tree contain the given one. Returns whether the tree has to be updated.</summary>
    public bool GrowTreeBox(in JBoundingBox box)
    {
        if (WorldBoundingBox.Contains(box) == JBoundingBox.ContainmentType.Contains) return false;
        var margin = new JVector(TreeMargin);
        WorldBoundingBox = new JBoundingBox(box.Min - margin, box.Max + margin);
        return true;
    }

    public void FitTreeBox() => WorldBoundingBox = ExactBox;

    /// <summary>Converts a point from world space to the shape's own space.</summary>
    public Vector3 ToLocal(Vector3 point) => Vector3.Transform(point - Position, Quaternion.Conjugate(Orientation));

    public bool RayCast(in JVector origin, in JVector direction, out JVector normal, out float lambda)
    {
        var toLocal = Quaternion.Conjugate(Orientation);
        var found = Shape.RayCast(ToLocal(origin), Vector3.Transform(direction, toLocal), float.MaxValue, out lambda, out var localNormal);
        normal = Vector3.Transform(localNormal, Orientation);
        return found;
    }

    JVector IDynamicTreeProxy.Velocity => JVector.Zero;
    int IDynamicTreeProxy.NodePtr { get; set; }
    int Jitter2.DataStructures.IPartitionedSetIndex.SetIndex { get; set; } = -1;
}
