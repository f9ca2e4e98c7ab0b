using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Templates;

/// <summary>Adds particle effects to machines. None of them emits anything until the machine tells it to.</summary>
internal static class MachineEffects
{
    private static readonly Vector3 upwards = new(-90, 0, 0);

    public static ParticleSystem AddSparks(Transform parent, float speed)
    {
        var sparks = MakeParticles("Sparks", parent, ParticleShape.Spark, lifetime: 0.38f, speed, spread: 0.45f);
        sparks.Transform.LocalEulerAngles = upwards;
        sparks.Rate = 45;
        sparks.FallAcceleration = 14;
        sparks.Glow = 0.6f;
        return sparks.Sized(0.24f, 0.1f).Coloured(Color.Rgb(0xFFC21A), Color.Rgb(0xFF5A10));
    }

    /// <summary>A ring of dust that expands.</summary>
    public static ParticleSystem AddDust(Transform parent, float radius)
    {
        var dust = MakeParticles("Dust", parent, ParticleShape.Dust, lifetime: 0.6f, speed: 3.5f, spread: 0.15f);
        dust.StartShape = EmissionShape.Ring;
        dust.StartExtents = Vector3.One * radius;
        dust.Drag = 4;
        dust.FallAcceleration = -1.5f;
        return dust.Sized(0.3f, 0.6f).Coloured(Color.White.WithAlpha(0.85f), Color.White.WithAlpha(0));
    }

    /// <summary>A thick cloud, in which something vanishes. It is grey, because white doesn't show on pale floors.</summary>
    public static ParticleSystem AddCloud(Transform parent)
    {
        var grey = Color.Rgb(0xB2AABB);
        return AddDust(parent, radius: 0.4f).Sized(0.55f, 0.8f).Coloured(grey.WithAlpha(0.8f), grey.WithAlpha(0));
    }

    /// <summary>Small pieces, such as wood chips or slime drops, that fly up and fall down.</summary>
    public static ParticleSystem AddBits(Transform parent, ParticleShape shape, Color color, float size, float speed)
    {
        var bits = MakeParticles("Bits", parent, shape, lifetime: 0.5f, speed, spread: 0.5f);
        bits.Transform.LocalEulerAngles = upwards;
        bits.Rate = 70;
        bits.FallAcceleration = 18;
        return bits.Sized(size, size * 0.4f).Coloured(color, color);
    }

    /// <summary>Streaks of air that fly from a ring to its centre. They are dark, because most floors are pale.</summary>
    public static ParticleSystem AddSuction(Transform parent)
    {
        var wind = MakeParticles("Wind", parent, ParticleShape.Spark, lifetime: 0.5f, speed: -1, spread: 0);
        wind.StartShape = EmissionShape.Ring;
        wind.Rate = 60;
        wind.RandomVariation = 0.1f;
        return wind.Sized(0.5f, 0.2f).Coloured(TemplateMaterials.Iron.Color.WithAlpha(0), TemplateMaterials.Iron.Color.WithAlpha(0.7f));
    }

    private static ParticleSystem MakeParticles(
        string name, Transform parent, ParticleShape shape, float lifetime, float speed, float spread)
    {
        var particles = ToyParts.AddIdleParticles(name, parent, shape, Color.White, Color.White);
        particles.Lifetime = lifetime;
        particles.Speed = speed;
        particles.Spread = spread;
        return particles;
    }

    private static ParticleSystem Sized(this ParticleSystem particles, float start, float end)
    {
        particles.StartSize = start;
        particles.EndSize = end;
        return particles;
    }

    private static ParticleSystem Coloured(this ParticleSystem particles, Color start, Color end)
    {
        particles.StartColor = start;
        particles.EndColor = end;
        return particles;
    }
}
