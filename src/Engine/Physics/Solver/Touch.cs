using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>The contact of one pair of solids, however many triangles or points take part in it.</summary>
internal sealed class Touch
{
    public Solid First = null!;
    public Solid Second = null!;
    public bool Reported;
    public bool Seen;

    /// <summary>Normals point towards the first solid.</summary>
    public readonly List<ContactPoint> Points = new(8);

    /// <summary>The second solid's velocity relative to the first, at the hardest impact of the step, before it was solved.</summary>
    public Vector3 Velocity;

    private float hardest;

    /// <summary>A crate that has fallen asleep is no longer looked at, yet goes on touching what it lies on.</summary>
    public bool Sleeps => Sleeping(First, Second) || Sleeping(Second, First);

    private static bool Sleeping(Solid one, Solid other) =>
        one.Body is LooseBody { Body.IsActive: false } && other.Body is null or LooseBody { Body.IsActive: false };

    /// <summary>
    /// Keeps the velocity of the hardest inner step. Otherwise a hit would be hidden by the inner steps
    /// after it, in which the ball just rests.
    /// </summary>
    public void Add(Vector3 place, Vector3 normal, Vector3 velocity)
    {
        var closing = Vector3.Dot(velocity, normal);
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
            if (Vector3.Dot(known.Normal, normal) > 0.999f) return;
        }

        Points.Add(new ContactPoint(place, normal));
    }
}
