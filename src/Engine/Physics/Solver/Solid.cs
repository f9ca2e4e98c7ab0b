using System.Numerics;
using Jitter2.Collision;
using Jitter2.LinearMath;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>The solver's representation of one enabled collider, with its shape and pose. Despite the name, it can be a trigger.</summary>
internal sealed class Solid(int id, Collider owner, CollisionShape shape) : IDynamicTreeProxy, IRayCastable
{
    /// <summary>Margin around moving solids in the search tree, so that small movements don't update the tree.</summary>
    private const float TreeMargin = 0.3f;

    /// <summary>Unique in its world. Ids are assigned in order of creation, so sorting by them is deterministic.</summary>
    public readonly int Id = id;

    public readonly Collider Owner = owner;

    public CollisionShape Shape { get; set; } = shape;
    public Vector3 Position { get; private set; }
    public Quaternion Orientation { get; private set; } = Quaternion.Identity;

    /// <summary>The dynamic body that the solid is a part of. Null for ground, which is everything static or kinematic.</summary>
    public MovingBody? Body;

    /// <summary>Null until the ground moves for the first time.</summary>
    public GroundMotion? Motion;

    /// <summary>Triggers only report overlaps. They stop nothing.</summary>
    public bool IsTrigger;

    /// <summary>The rigidbody that the solid belongs to, even a kinematic one. Callbacks need a rigidbody on at least one side.</summary>
    public Rigidbody? Rigidbody;

    /// <summary>If false, the solid has neither contacts nor trigger overlaps. Only casts find it.</summary>
    public bool Touchable;

    public bool Removed;

    /// <summary>The search tree that contains the solid.</summary>
    public DynamicTree? Tree;

    /// <summary>Whether a step has run since the solid was placed in the level. Before that, moving it is a teleport.</summary>
    public bool IsPlaced;

    /// <summary>Whether the next step has to update the solid's trigger overlaps.</summary>
    public bool NeedsTriggerCheck;

    /// <summary>Number of the last step that updated the solid's trigger overlaps, because it was new or had moved or changed.</summary>
    public int ChangedInStep;

    public Surface Surface => Owner.Surface;

    public int Layer => Owner.SceneObject.Layer;

    /// <summary>Whether the solid is a sphere with a rigidbody, even a kinematic one.</summary>
    public bool IsMarble => Rigidbody is not null && Shape is BallShape;

    /// <summary>Debris and marbles ignore each other, because debris would push marbles off course.</summary>
    public bool Ignores(Solid other) =>
        (Layer == BuiltInLayers.Debris && other.IsMarble) || (other.Layer == BuiltInLayers.Debris && IsMarble);

    public Vector3 Velocity => Body?.Velocity ?? Motion?.Velocity ?? default;

    public Vector3 AngularVelocity => Body?.AngularVelocity ?? Motion?.AngularVelocity ?? default;

    /// <summary>Returns the velocity of the solid at a point in world space, including its rotation.</summary>
    public Vector3 VelocityAt(Vector3 point)
    {
        if (Body != null) return Body.Velocity + Vector3.Cross(Body.AngularVelocity, point - Body.Position);
        return Motion == null ? default : Motion.Velocity + Vector3.Cross(Motion.AngularVelocity, point - Position);
    }

    /// <summary>The solid's box in the search tree. For moving solids, it includes <see cref="TreeMargin"/>.</summary>
    public JBoundingBox WorldBoundingBox { get; private set; }

    public JBoundingBox ExactBox => Shape.BoxAt(Position, Orientation);

    public void SetPose(Vector3 position, Quaternion orientation)
    {
        Position = position;
        Orientation = orientation;
    }

    /// <summary>Makes <see cref="WorldBoundingBox"/> contain the given box. Returns whether the search tree has to be updated.</summary>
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
