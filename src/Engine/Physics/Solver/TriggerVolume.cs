/*
 * Keeps a list of the colliders that overlap one shape and reports them through an event. In each
 * step, Look has to run for the candidates before Deliver. Look marks a visitor as seen; Deliver
 * raises the events, then clears the marks. A visitor that isn't marked again gets Exit from the
 * next Deliver and leaves the list.
 */
using System.Numerics;
using Jitter2.Collision;
using Jitter2.Collision.Shapes;
using Jitter2.LinearMath;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>A box or ball of space that reports what is inside. It lives outside the physics library, which has no such thing.</summary>
public sealed class TriggerVolume
{
    private readonly RigidBodyShape shape;
    private readonly List<Visit> visits = [];
    private JBoundingBox bounds;

    private record struct Visit(Collider Visitor, bool Seen, bool Reported);

    internal TriggerVolume(RigidBodyShape shape, Vector3 position, Quaternion orientation)
    {
        this.shape = shape;
        MoveTo(position, orientation);
    }

    public Vector3 Position { get; private set; }

    public Quaternion Orientation { get; private set; }

    /// <summary>Enter once, stay in every step from the first on, exit once. A removed visitor sends no exit.</summary>
    public event Action<Collider, TouchPhase>? Visited;

    public void MoveTo(Vector3 position, Quaternion orientation)
    {
        Position = position;
        Orientation = orientation;
        // Look rejects parts by these bounds first, so they have to follow each change of pose.
        shape.CalculateBoundingBox(orientation, position, out bounds);
    }

    internal void Look(Collider visitor)
    {
        foreach (var part in visitor.Body.Shapes)
        {
            if (JBoundingBox.Disjoint(bounds, part.WorldBoundingBox) || !Overlaps(visitor, part)) continue;
            See(visitor);
            // One overlapping part is enough, so a visitor with several parts still has a single
            // entry.
            return;
        }
    }

    private bool Overlaps(Collider visitor, RigidBodyShape part) =>
        NarrowPhase.Overlap(shape, part, Orientation, visitor.Orientation, Position, visitor.Position);

    private void See(Collider visitor)
    {
        for (var i = 0; i < visits.Count; i++)
        {
            if (visits[i].Visitor != visitor) continue;
            visits[i] = visits[i] with { Seen = true };
            return;
        }

        visits.Add(new Visit(visitor, true, false));
    }

    internal void Deliver()
    {
        for (var i = 0; i < visits.Count; i++)
        {
            var (visitor, seen, reported) = visits[i];
            if (visitor.Removed) continue;
            if (!reported) Visited?.Invoke(visitor, TouchPhase.Enter);
            // Checked again, because an Enter handler may have removed the visitor. A new visitor
            // gets Enter and Stay in the same call.
            if (!visitor.Removed) Visited?.Invoke(visitor, seen ? TouchPhase.Stay : TouchPhase.Exit);
        }

        // Runs backwards, so that removing an entry doesn't shift those still to be checked.
        for (var i = visits.Count - 1; i >= 0; i--)
        {
            if (visits[i].Seen && !visits[i].Visitor.Removed) visits[i] = visits[i] with { Seen = false, Reported = true };
            else visits.RemoveAt(i);
        }
    }
}
