using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Physics;

/// <summary>
/// Draws a body between the poses of two physics steps, so that it moves smoothly at any frame rate. From the last step of a frame until
/// the next frame's steps, the transform holds this interpolated pose; the true one is kept here, in the space of the parent. A pose that
/// other code writes to the transform replaces both.
/// </summary>
internal sealed class DrawnPose(Transform transform)
{
    private Vector3 lastPosition = transform.LocalPosition, shownPosition = transform.LocalPosition;
    private Quaternion lastRotation = transform.LocalRotation, shownRotation = transform.LocalRotation;
    private int shownVersion = -1;

    /// <summary>Whether the transform holds an interpolated pose.</summary>
    private bool showsBetween;

    /// <summary>Whether other code has moved the object so far in this step that it is drawn at its new position at once.</summary>
    public bool Jumped { get; private set; }

    private Vector3 TruePosition { get; set; } = transform.LocalPosition;
    private Quaternion TrueRotation { get; set; } = transform.LocalRotation;

    public Vector3 WorldPosition => transform.Parent is { } parent ? parent.TransformPoint(TruePosition) : TruePosition;
    public Quaternion WorldRotation => transform.Parent is { } parent ? parent.Rotation * TrueRotation : TrueRotation;

    /// <summary>Takes over a pose that other code has written to the transform. Returns false if there is none.</summary>
    public bool TakeOverWrittenPose()
    {
        if (transform.Version == shownVersion) return false;

        var (position, rotation) = (transform.LocalPosition, transform.LocalRotation);
        var hasMoved = !position.Equals(shownPosition);
        var hasTurned = !rotation.Equals(shownRotation);
        if (hasMoved) lastPosition = TruePosition = position;
        if (hasTurned) lastRotation = TrueRotation = rotation;
        (shownPosition, shownRotation) = (position, rotation);
        RememberVersion();
        return hasMoved || hasTurned;
    }

    /// <summary>Brings the transform back to the true pose before physics code sees it.</summary>
    public void ShowTrue()
    {
        if (showsBetween) Write(TruePosition, TrueRotation);
        showsBetween = false;
    }

    /// <summary>Has the body drawn between its present pose and the next one; until it moves again, it is drawn where it is.</summary>
    public void DrawFromHere() => (lastPosition, lastRotation) = (TruePosition, TrueRotation);

    /// <summary>Called when the solver has moved the body in a step. The pose is in world space.</summary>
    public void MoveTo(Vector3 position, Quaternion rotation)
    {
        if (transform.Parent is { } parent)
        {
            TruePosition = parent.InverseTransformPoint(position);
            TrueRotation = parent.Rotation.Inverse * rotation;
        }
        else
        {
            TruePosition = position;
            TrueRotation = rotation;
        }

        Write(TruePosition, TrueRotation);
    }

    /// <summary>
    /// Takes over the pose to which other code has moved the object during the step. A move longer than
    /// <paramref name="longestGlide"/> is drawn as a jump.
    /// </summary>
    public void MoveToWrittenPose(float longestGlide)
    {
        TruePosition = shownPosition = transform.LocalPosition;
        TrueRotation = shownRotation = transform.LocalRotation;
        Jumped = (TruePosition - lastPosition).LengthSquared > longestGlide * longestGlide;
        if (Jumped) DrawFromHere();
    }

    /// <summary>Writes the pose for this frame to the transform.</summary>
    /// <param name="blend">How far the frame lies between the last two poses, from 0 to 1.</param>
    public void Show(BodyInterpolation mode, float blend)
    {
        if (mode == BodyInterpolation.None || (TruePosition.Equals(lastPosition) && TrueRotation.Equals(lastRotation)))
        {
            ShowTrue();
            return;
        }

        // A blend from 1 to 2 goes on beyond the last pose, as if the body moved just as far again.
        if (mode == BodyInterpolation.Extrapolate) blend++;
        Write(lastPosition + (TruePosition - lastPosition) * blend, BlendRotation(lastRotation, TrueRotation, blend));
        showsBetween = true;
    }

    private static Quaternion BlendRotation(Quaternion from, Quaternion to, float blend) =>
        blend <= 1 ? Quaternion.Slerp(from, to, blend) : Quaternion.Slerp(from, to, blend - 1) * (from.Inverse * to);

    private void Write(Vector3 position, Quaternion rotation)
    {
        transform.LocalPosition = position;
        transform.LocalRotation = rotation;
        shownPosition = transform.LocalPosition;
        shownRotation = transform.LocalRotation;
        RememberVersion();
    }

    /// <summary>Reads the pose, because the transform only reports a change if its pose has been read before.</summary>
    private void RememberVersion()
    {
        _ = transform.ToWorld;
        shownVersion = transform.Version;
    }
}
