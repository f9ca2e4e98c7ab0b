using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>The contact of one pair of solids, however many triangles or points take part in it.</summary>
internal sealed class Touch
{
    /// <summary>The cosine of the angle between two normals up to which only the first point is kept.</summary>
    private const float SameSide = 0.999f;

    public Solid First = null!;
    public Solid Second = null!;
    public bool Reported;
    public bool Seen;

    /// <summary>Normals point towards the first solid.</summary>
    public readonly List<ContactPoint> Points = new(8);

    /// <summary>The second solid's velocity relative to the first, at the hardest impact of the step, before it was solved.</summary>
    public Vector3 Velocity;

    private float hardestImpact;

    /// <summary>A crate that has fallen asleep is no longer looked at, yet goes on touching what it lies on.</summary>
    public bool IsAsleep => RestsAsleepOn(First, Second) || RestsAsleepOn(Second, First);

    private static bool RestsAsleepOn(Solid one, Solid other) =>
        one.Body is LooseBody { Body.IsActive: false } && other.Body is null or LooseBody { Body.IsActive: false };

    /// <summary>
    /// Adds a point at which the two touch in this step, and keeps the velocity of the hardest inner step. Otherwise a hit would be hidden
    /// by the inner steps after it, in which the ball just rests.
    /// </summary>
    public void Add(Vector3 position, Vector3 normal, Vector3 velocity)
    {
        var impact = Vector3.Dot(velocity, normal);
        if (!Seen)
        {
            Points.Clear();
            hardestImpact = float.NegativeInfinity;
            Seen = true;
        }

        if (impact > hardestImpact)
        {
            hardestImpact = impact;
            Velocity = velocity;
        }

        foreach (var known in Points)
            if (Vector3.Dot(known.Normal, normal) > SameSide) return;

        Points.Add(new ContactPoint(position, normal));
    }
}
