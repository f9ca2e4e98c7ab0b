using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Objects;

/// <summary>Streaks that show where air moves, how far and how hard. They fly in the particle system beside it.</summary>
public sealed class Wind : Component
{
    private const float SlowestStreak = 4;
    private const float FastestStreak = 14;

    /// <param name="start">Where the stream begins, in the parent's space.</param>
    /// <param name="force">Its direction there, and its strength.</param>
    public void Blow(Vector3 start, Vector3 force, float radius, float length)
    {
        var streaks = Aim(start, force);
        streaks.From = EmissionShape.Sphere;
        streaks.FromSize = new Vector3(radius, radius, 0);
        streaks.Lifetime = length / streaks.Speed;
        streaks.Rate = Math.Clamp(radius * radius * 8, 6, 40);
    }

    /// <summary>Streaks everywhere in a box.</summary>
    public void Fill(Vector3 center, Vector3 size, Vector3 force)
    {
        var streaks = Aim(center, force);
        streaks.From = EmissionShape.Box;
        streaks.FromSize = (Transform.LocalRotation.Inverse * (size * 0.5f)).Abs();
        streaks.Lifetime = 0.5f;
        streaks.Rate = Math.Clamp(size.x * size.y * size.z, 6, 80);
    }

    private ParticleSystem Aim(Vector3 place, Vector3 force)
    {
        Transform.LocalPosition = place;
        var way = force.Normalized;
        if (way != Vector3.Zero)
            Transform.LocalRotation = Quaternion.LookRotation(way, MathF.Abs(way.y) > 0.9f ? Vector3.Forward : Vector3.Up);

        var streaks = GetComponent<ParticleSystem>()!;
        streaks.Emission = way != Vector3.Zero;
        streaks.Speed = Math.Clamp(force.Length * 0.25f, SlowestStreak, FastestStreak);
        return streaks;
    }
}
