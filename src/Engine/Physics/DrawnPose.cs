using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>
/// Interpolates a body between the poses of the last two physics steps, so that it moves smoothly at any frame rate. The transform has the
/// simulated pose during physics steps, and the interpolated one from then on, also in Update. Stored poses are relative to the parent.
/// </summary>
internal sealed class DrawnPose(Transform transform)
{
    /// <summary>The simulated pose before the last step, where the interpolation starts.</summary>
    private Vector3 previousPosition = transform.LocalPosition;
    private Quaternion previousRotation = transform.LocalRotation;

    /// <summary>The pose that this class has last written to the transform or read from it. Any other pose comes from game code.</summary>
    private Vector3 knownPosition = transform.LocalPosition;
    private Quaternion knownRotation = transform.LocalRotation;
    private int knownVersion = -1;

    /// <summary>Whether the transform has an interpolated pose.</summary>
    private bool isInterpolated;

    /// <summary>Whether game code has moved a kinematic body too far for interpolation in this step.</summary>
    public bool HasTeleported { get; private set; }

    /// <summary>The pose after the last step.</summary>
    private Vector3 SimulatedPosition { get; set; } = transform.LocalPosition;
    private Quaternion SimulatedRotation { get; set; } = transform.LocalRotation;

    public Vector3 WorldPosition => transform.Parent is { } parent ? parent.TransformPoint(SimulatedPosition) : SimulatedPosition;
    public Quaternion WorldRotation => transform.Parent is { } parent ? parent.Rotation * SimulatedRotation : SimulatedRotation;

    /// <summary>If game code has moved the transform, teleports the body there without interpolation, and returns true.</summary>
    public bool SyncFromTransform()
    {
        if (transform.Version == knownVersion) return false;

        var (position, rotation) = (transform.LocalPosition, transform.LocalRotation);
        var hasMoved = !position.Equals(knownPosition);
        var hasTurned = !rotation.Equals(knownRotation);
        if (hasMoved) previousPosition = SimulatedPosition = position;
        if (hasTurned) previousRotation = SimulatedRotation = rotation;
        (knownPosition, knownRotation) = (position, rotation);
        RememberVersion();
        return hasMoved || hasTurned;
    }

    /// <summary>If the transform has an interpolated pose, replaces it by the simulated one.</summary>
    public void RestoreSimulatedPose()
    {
        if (isInterpolated) Write(SimulatedPosition, SimulatedRotation);
        isInterpolated = false;
    }

    /// <summary>Restarts the interpolation at the current pose. Until the body moves again, it is drawn there.</summary>
    public void ResetInterpolation() => (previousPosition, previousRotation) = (SimulatedPosition, SimulatedRotation);

    /// <summary>Sets the pose that the solver has computed, in world space.</summary>
    public void MoveTo(Vector3 position, Quaternion rotation)
    {
        if (transform.Parent is { } parent)
        {
            SimulatedPosition = parent.InverseTransformPoint(position);
            SimulatedRotation = parent.Rotation.Inverse * rotation;
        }
        else
        {
            SimulatedPosition = position;
            SimulatedRotation = rotation;
        }

        Write(SimulatedPosition, SimulatedRotation);
    }

    /// <summary>
    /// Moves a kinematic body to where game code has put the transform. This is interpolated, unless the distance is greater than
    /// <paramref name="maxInterpolatedDistance"/>.
    /// </summary>
    public void MoveToTransformPose(float maxInterpolatedDistance)
    {
        SimulatedPosition = knownPosition = transform.LocalPosition;
        SimulatedRotation = knownRotation = transform.LocalRotation;
        HasTeleported = (SimulatedPosition - previousPosition).LengthSquared > maxInterpolatedDistance * maxInterpolatedDistance;
        if (HasTeleported) ResetInterpolation();
    }

    /// <summary>Writes the interpolated pose for the current frame to the transform.</summary>
    /// <param name="blend">Position of the frame between the last two steps, from 0 to 1.</param>
    public void Show(BodyInterpolation mode, float blend)
    {
        if (mode == BodyInterpolation.None || (SimulatedPosition.Equals(previousPosition) && SimulatedRotation.Equals(previousRotation)))
        {
            RestoreSimulatedPose();
            return;
        }

        // A blend from 1 to 2 extrapolates: it continues the movement of the last step.
        if (mode == BodyInterpolation.Extrapolate) blend++;
        Write(previousPosition + (SimulatedPosition - previousPosition) * blend, BlendRotation(previousRotation, SimulatedRotation, blend));
        isInterpolated = true;
    }

    private static Quaternion BlendRotation(Quaternion from, Quaternion to, float blend) =>
        blend <= 1 ? Quaternion.Slerp(from, to, blend) : Quaternion.Slerp(from, to, blend - 1) * (from.Inverse * to);

    private void Write(Vector3 position, Quaternion rotation)
    {
        transform.LocalPosition = position;
        transform.LocalRotation = rotation;
        knownPosition = transform.LocalPosition;
        knownRotation = transform.LocalRotation;
        RememberVersion();
    }

    private void RememberVersion()
    {
        // Read the pose first. Otherwise, the transform may not increase its version when it is moved again.
        _ = transform.ToWorld;
        knownVersion = transform.Version;
    }
}
