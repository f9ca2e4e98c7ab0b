using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>The contact of one pair of colliders, however many blocks, triangles or points take part in it.</summary>
internal sealed class Touch
{
    public Collider First = null!;
    public Collider Second = null!;
    public bool Reported;
    public bool Seen;

    /// <summary>Normals point towards the first collider.</summary>
    public readonly List<TouchPoint> Points = new(8);

    /// <summary>The second's velocity minus the first's at the hardest moment of the step, before the solver changed it.</summary>
    public Vector3 Velocity;

    private float hardest;

    /// <summary>Of the inner steps of one step the hardest counts, or a hit would be hidden by the rest that follows it.</summary>
    public void Add(in TouchPoint point, Vector3 velocity)
    {
        var closing = Vector3.Dot(velocity, point.Normal);
        if (!Seen)
        {
            Points.Clear();
            hardest = float.NegativeInfinity;
            Seen = true;
        }

        if (closing > hardest)
        {
            hardest = closing;
            Velocity = velocity;
        }

        foreach (var known in Points)
        {
            if (Vector3.Dot(known.Normal, point.Normal) > 0.999f) return;
        }

        Points.Add(point);
    }
}
