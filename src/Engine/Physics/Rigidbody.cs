using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>Which movements a body may not make.</summary>
[Flags]
public enum BodyConstraints
{
    None = 0,
    FreezePositionX = 2,
    FreezePositionY = 4,
    FreezePositionZ = 8,
    FreezePosition = 14,
    FreezeRotationX = 16,
    FreezeRotationY = 32,
    FreezeRotationZ = 64,
    FreezeRotation = 112,
    FreezeAll = 126,
}

/// <summary>How the drawn pose follows the steps. The names are stored in levels.</summary>
public enum BodyInterpolation { None, Interpolate, Extrapolate }

/// <summary>Stored in levels and given back as read; the solver never lets a fast body pass through thin ground anyway.</summary>
public enum CollisionDetectionMode { Discrete, Continuous, ContinuousDynamic, ContinuousSpeculative }

/// <summary>
/// Gives an object mass, so that forces move it. With one sphere collider it is a marble and rolls without feeling seams. World
/// gravity does not exist: what is to fall carries a <see cref="ConstantForce"/>.
/// </summary>
public sealed class Rigidbody : Component
{
    [Stored] private float mass = 1;

    public float Mass
    {
        get => mass;
        set => mass = MathF.Max(value, 0.0001f);
    }

    public float Drag { get; set; }
    public float AngularDrag { get; set; } = 0.05f;

    /// <summary>Radians a second.</summary>
    public float MaxAngularVelocity { get; set; } = 7;

    public Vector3 Velocity { get; set; }
    public Vector3 AngularVelocity { get; set; }

    /// <summary>Moved by its transform, parent or <see cref="MoveTo"/>: it carries and pushes others, and nothing moves it.</summary>
    public bool IsKinematic { get; set; }

    /// <summary>Off: touches nothing and sets off nothing, but casts still find it.</summary>
    public bool DetectCollisions { get; set; } = true;

    public BodyConstraints Constraints { get; set; }
    public BodyInterpolation Interpolation { get; set; } = BodyInterpolation.Interpolate;
    public CollisionDetectionMode CollisionDetection { get; set; }

    /// <summary>The pose after the last step, not the drawn one between two steps.</summary>
    public Vector3 Position { get => Transform.Position; set => Transform.Position = value; }

    public Quaternion Rotation { get => Transform.Rotation; set => Transform.Rotation = value; }

    public void AddForce(Vector3 force, ForceMode mode = ForceMode.Force) { }
    public void AddForceAtPosition(Vector3 force, Vector3 position, ForceMode mode = ForceMode.Force) { }
    public void AddTorque(Vector3 torque, ForceMode mode = ForceMode.Force) { }

    /// <summary>For a kinematic body: get there within the next step and take along what stands on it.</summary>
    public void MoveTo(Vector3 position, Quaternion rotation) => Transform.SetPositionAndRotation(position, rotation);
}

/// <summary>Pulls a body in every step, in the space of the world.</summary>
public sealed class ConstantForce : Component
{
    public Vector3 Force;
}
