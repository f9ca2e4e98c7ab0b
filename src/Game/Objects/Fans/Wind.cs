using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Objects;

/// <summary>Streaks that show where air moves, how far and how hard. Needs a particle system on the same object.</summary>
public sealed class Wind : Component
{
    private const float MinStreakSpeed = 4;
    private const float MaxStreakSpeed = 14;
    private const float SpeedPerForce = 0.25f;

    /// <summary>The fewest streaks per second, so that small streams can be seen as well.</summary>
    private const float MinRate = 6;

    /// <summary>The most streaks per second, so that large streams don't hide the track.</summary>
    private const float MaxRate = 40, MaxRateInBox = 80;

    /// <summary>Streaks per second and cubic unit.</summary>
    private const float RateInBox = 2;

    /// <summary>Shows a stream of air as streaks.</summary>
    /// <param name="start">Where the stream begins, in the parent's space.</param>
    /// <param name="force">The stream's direction and strength. It has to point along an axis of the parent's space.</param>
    /// <param name="length">The stream's length in the parent's space. In a stretched parent, the streaks fly farther, not faster.</param>
    public void Blow(Vector3 start, Vector3 force, float radius, float length)
    {
        var streaks = Aim(start, force);

        // A sphere without any length in the direction of the stream is a disc.
        streaks.StartShape = EmissionShape.Sphere;
        streaks.StartExtents = (Vector3.One - streaks.Direction.Abs()) * radius;
        streaks.Lifetime = Transform.TransformVector(streaks.Direction * length).Length / streaks.Speed;
        streaks.Rate = Math.Clamp(radius * radius * 8, MinRate, MaxRate);
    }

    /// <summary>Shows streaks everywhere in a box.</summary>
    public void Fill(Vector3 center, Vector3 size, Vector3 force)
    {
        var streaks = Aim(center, force);
        streaks.StartShape = EmissionShape.Box;
        streaks.StartExtents = size * 0.5f;
        streaks.Lifetime = 0.5f;
        streaks.Rate = Math.Clamp(size.x * size.y * size.z * RateInBox, MinRate, MaxRateInBox);
    }

    /// <summary>Puts the streaks in their place, and gives them the direction and speed of the wind.</summary>
    private ParticleSystem Aim(Vector3 position, Vector3 force)
    {
        Transform.LocalPosition = position;
        var streaks = GetComponent<ParticleSystem>()!;
        streaks.Direction = force.Normalized;
        streaks.Emission = streaks.Direction != Vector3.Zero;
        streaks.Speed = Math.Clamp(force.Length * SpeedPerForce, MinStreakSpeed, MaxStreakSpeed);
        return streaks;
    }
}
