using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>Makes a scene object solid, or, as a trigger, a volume that reports what is inside. Without a body it is ground.</summary>
public abstract class Collider : Component
{
    [Stored] private bool isTrigger;
    [Stored] private Surface surface = new();

    public bool IsTrigger
    {
        get => isTrigger;
        set
        {
            isTrigger = value;
            OnShapeChanged();
        }
    }

    /// <summary>Grip and bounce. Each collider has its own; changes count from the next step on.</summary>
    public Surface Surface
    {
        get => surface;
        set
        {
            surface = value;
            OnShapeChanged();
        }
    }

    /// <summary>The nearest body on this object or above it.</summary>
    public Rigidbody? Body => GetComponentInParent<Rigidbody>();

    /// <summary>The box in the world that holds the collider, right at once after a move.</summary>
    public abstract Bounds Bounds { get; }

    /// <summary>Size, kind or surface changed: the solver has to take the collider anew.</summary>
    protected void OnShapeChanged() { }
}

public sealed class BoxCollider : Collider
{
    [Stored] private Vector3 center;
    [Stored] private Vector3 size = Vector3.One;

    public Vector3 Center
    {
        get => center;
        set
        {
            center = value;
            OnShapeChanged();
        }
    }

    public Vector3 Size
    {
        get => size;
        set
        {
            size = value;
            OnShapeChanged();
        }
    }

    public override Bounds Bounds => throw new NotImplementedException();
}

/// <summary>Its world radius grows with the largest axis of the scale.</summary>
public sealed class SphereCollider : Collider
{
    [Stored] private Vector3 center;
    [Stored] private float radius = 0.5f;

    public Vector3 Center
    {
        get => center;
        set
        {
            center = value;
            OnShapeChanged();
        }
    }

    public float Radius
    {
        get => radius;
        set
        {
            radius = value;
            OnShapeChanged();
        }
    }

    public override Bounds Bounds => throw new NotImplementedException();
}

/// <summary>Triangles, solid on the side that they face; or, when convex, the hull round all vertices.</summary>
public sealed class MeshCollider : Collider
{
    [Stored] private Graphics.Mesh? mesh;
    [Stored] private bool convex;

    /// <summary>Set it again after the mesh has changed.</summary>
    public Graphics.Mesh? Mesh
    {
        get => mesh;
        set
        {
            mesh = value;
            OnShapeChanged();
        }
    }

    public bool Convex
    {
        get => convex;
        set
        {
            convex = value;
            OnShapeChanged();
        }
    }

    public override Bounds Bounds => throw new NotImplementedException();
}
