using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>The contact between one pair of solids, for the collision callbacks. Has one point for each touched side.</summary>
internal sealed class Touch
{
    /// <summary>Cosine of the angle below which two normals count as equal.</summary>
    private const float SameNormalCosine = 0.999f;

    public Solid First = null!;
    public Solid Second = null!;

    /// <summary>Whether the enter callback was sent.</summary>
    public bool Reported;

    /// <summary>Whether the solids touch in the current step.</summary>
    public bool Seen;

    /// <summary>Normals point towards the first solid.</summary>
    public readonly List<ContactPoint> Points = new(8);

    /// <summary>Velocity of the second solid relative to the first, just before their hardest impact in this step.</summary>
    public Vector3 Velocity;

    private float hardestImpactSpeed;

    /// <summary>Whether a sleeping body rests on the other solid. Such contacts persist, although nothing detects them any more.</summary>
    public bool IsAsleep => RestsAsleepOn(First, Second) || RestsAsleepOn(Second, First);

    private static bool RestsAsleepOn(Solid one, Solid other) =>
        one.Body is LooseBody { IsAwake: false } && other.Body is null or LooseBody { IsAwake: false };

    /// <summary>
    /// Adds a contact point, unless there is one with almost the same normal. Keeps the velocity of the hardest impact: a ball hits the
    /// ground in one substep and only rests on it in the following ones.
    /// </summary>
    public void Add(Vector3 position, Vector3 normal, Vector3 velocity)
    {
        if (!Seen)
        {
            Points.Clear();
            hardestImpactSpeed = float.NegativeInfinity;
            Seen = true;
        }

        var impactSpeed = Vector3.Dot(velocity, normal);
        if (impactSpeed > hardestImpactSpeed)
        {
            hardestImpactSpeed = impactSpeed;
            Velocity = velocity;
        }

        foreach (var point in Points)
            if (Vector3.Dot(point.Normal, normal) > SameNormalCosine) return;

        Points.Add(new ContactPoint(position, normal));
    }
}
