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
    private Vector3 lastPlace = transform.LocalPosition, shownPlace = transform.LocalPosition;
    private Quaternion lastTurn = transform.LocalRotation, shownTurn = transform.LocalRotation;
    private int version = -1;

    /// <summary>Whether the transform holds an interpolated pose.</summary>
    private bool between;

    /// <summary>Whether other code has moved the object so far in this step that it is drawn at its new position at once.</summary>
    public bool Jumped { get; private set; }

    private Vector3 Place { get; set; } = transform.LocalPosition;
    private Quaternion Turn { get; set; } = transform.LocalRotation;

    public Vector3 WorldPosition => transform.Parent is { } parent ? parent.TransformPoint(Place) : Place;
    public Quaternion WorldRotation => transform.Parent is { } parent ? parent.Rotation * Turn : Turn;

    /// <summary>Takes over a pose that other code has written to the transform. Returns false if there is none.</summary>
    public bool TakeWrites()
    {
        if (transform.Version == version) return false;

        var (place, turn) = (transform.LocalPosition, transform.LocalRotation);
        var moved = !place.Equals(shownPlace);
        var turned = !turn.Equals(shownTurn);
        if (moved) lastPlace = Place = place;
        if (turned) lastTurn = Turn = turn;
        (shownPlace, shownTurn) = (place, turn);
        AskForNews();
        return moved || turned;
    }

    /// <summary>Brings the transform back to the true pose before physics code sees it.</summary>
    public void ShowTrue()
    {
        if (between) Write(Place, Turn);
        between = false;
    }

    /// <summary>Called when a step begins. The body will be drawn between this pose and the next one.</summary>
    public void Begin() => (lastPlace, lastTurn) = (Place, Turn);

    /// <summary>Called when the solver has moved the body in a step. The pose is in world space.</summary>
    public void End(Vector3 position, Quaternion rotation)
    {
        if (transform.Parent is { } parent)
        {
            Place = parent.InverseTransformPoint(position);
            Turn = parent.Rotation.Inverse * rotation;
        }
        else
        {
            Place = position;
            Turn = rotation;
        }

        Write(Place, Turn);
    }

    /// <summary>
    /// Takes over the pose to which other code has moved the object during the step. A move longer than
    /// <paramref name="longest"/> is drawn as a jump.
    /// </summary>
    public void EndHere(float longest)
    {
        Place = shownPlace = transform.LocalPosition;
        Turn = shownTurn = transform.LocalRotation;
        Jumped = (Place - lastPlace).LengthSquared > longest * longest;
        if (Jumped) Begin();
    }

    public void Show(BodyInterpolation way, float blend)
    {
        if (way == BodyInterpolation.None || (Place.Equals(lastPlace) && Turn.Equals(lastTurn)))
        {
            ShowTrue();
            return;
        }

        if (way == BodyInterpolation.Extrapolate) blend++;
        Write(lastPlace + (Place - lastPlace) * blend, Further(lastTurn, Turn, blend));
        between = true;
    }

    private static Quaternion Further(Quaternion from, Quaternion to, float blend) =>
        blend <= 1 ? Quaternion.Slerp(from, to, blend) : Quaternion.Slerp(from, to, blend - 1) * (from.Inverse * to);

    private void Write(Vector3 place, Quaternion turn)
    {
        transform.LocalPosition = place;
        transform.LocalRotation = turn;
        shownPlace = transform.LocalPosition;
        shownTurn = transform.LocalRotation;
        AskForNews();
    }

    /// <summary>Reads the pose, because the transform only reports a change if its pose has been read before.</summary>
    private void AskForNews()
    {
        _ = transform.ToWorld;
        version = transform.Version;
    }
}
