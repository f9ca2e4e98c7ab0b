using System.Numerics;
using Jitter2.Dynamics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>A block or mesh that nothing can push. Any code may move it by writing its pose.</summary>
public sealed class Ground : Collider
{
    /// <summary>Faster than this a new pose counts as a jump to another place: it drags nothing along.</summary>
    private const float FastestCarry = 60;

    /// <summary>Up to this distance a move stays within the room that the search tree keeps round moving things.</summary>
    private const float LongestGlide = 0.5f;

    private readonly float size;
    private readonly List<Ground> underway;
    private Vector3 settledPosition;
    private Quaternion settledOrientation;
    private Vector3 wantedPosition;
    private Quaternion wantedOrientation;

    internal Ground(RigidBody body, int id, float farthestPoint, List<Ground> underway) : base(body, id)
    {
        this.underway = underway;
        size = farthestPoint;
        settledPosition = wantedPosition = Position;
        settledOrientation = wantedOrientation = Orientation;
    }

    /// <summary>True from the first move on; only such ground sets off trigger volumes.</summary>
    public bool Moves { get; private set; }

    internal bool Written { get; private set; }

    /// <summary>How fast its fastest point moves.</summary>
    internal float Speed { get; private set; }

    /// <summary>Casts see the new pose at once; what stands on the ground is carried there during the next step.</summary>
    public void MoveTo(Vector3 position, Quaternion orientation)
    {
        if (position == wantedPosition && orientation == wantedOrientation) return;

        var way = Vector3.Distance(position, settledPosition);
        wantedPosition = position;
        wantedOrientation = Quaternion.Normalize(orientation);
        Body.Data.Orientation = wantedOrientation;
        if (Moves && way < LongestGlide)
        {
            // Telling the tree of each triangle would cost 3 ms for every thousand of them.
            Body.Data.Position = wantedPosition;
            Body.SetActivationState(true);
        }
        else
        {
            Moves = true;
            Body.MotionType = MotionType.Kinematic;
            Body.Position = wantedPosition;
        }

        Written = true;
        if (!underway.Contains(this)) underway.Add(this);
    }

    /// <summary>Goes back to where the last step ended and sets off towards the written pose, so that the solver sees a velocity.</summary>
    internal void SetOff(float time)
    {
        var way = wantedPosition - settledPosition;
        if (way.Length() > FastestCarry * time)
        {
            Rest();
            return;
        }

        var turn = Turn(settledOrientation, wantedOrientation);
        Body.Data.Position = settledPosition;
        Body.Data.Orientation = settledOrientation;
        Body.Velocity = way / time;
        Body.AngularVelocity = turn / time;
        Speed = (way.Length() + turn.Length() * size) / time;
    }

    /// <summary>Ends the step exactly on the written pose: rounding must not add up over a long ride.</summary>
    internal void Arrive()
    {
        Body.Data.Position = settledPosition = wantedPosition;
        Body.Data.Orientation = settledOrientation = wantedOrientation;
        Written = false;
    }

    internal void Rest()
    {
        Speed = 0;
        Body.Velocity = default(Vector3);
        Body.AngularVelocity = default(Vector3);
    }

    /// <summary>The turn between two rotations as axis times angle, the short way round.</summary>
    private static Vector3 Turn(Quaternion from, Quaternion to)
    {
        var turn = to * Quaternion.Conjugate(from);
        if (turn.W < 0) turn = -turn;
        var axis = new Vector3(turn.X, turn.Y, turn.Z);
        var sine = axis.Length();
        return sine < 1e-9f ? Vector3.Zero : axis * (2 * MathF.Atan2(sine, turn.W) / sine);
    }
}
