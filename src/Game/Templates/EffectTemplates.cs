using Rollendra.Engine.Graphics;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Templates;

/// <summary>Creates dust, sparks and other particle effects around marbles.</summary>
public static class EffectTemplates
{
    public static ParticleSystem DustTrail() => Make("Dust Trail", dust =>
    {
        StyleAsPuffs(dust);
        dust.Rate = 16;
        dust.Lifetime = 0.65f;
        dust.Speed = 0.25f;
        dust.Spread = 1;
    });

    /// <summary>A ring of dust round the place where a marble landed.</summary>
    public static ParticleSystem LandingRing() => Burst("Landing Ring", 18, dust =>
    {
        StyleAsPuffs(dust);
        dust.StartShape = EmissionShape.Ring;
        dust.StartExtents = new Vector3(0.45f, 0, 0.45f);
        dust.Lifetime = 0.5f;
        dust.Speed = 1.6f;
        dust.Drag = 3;
        dust.Spread = 0.05f;
        dust.StartSize = 0.24f;
        dust.EndSize = 0.42f;
    });

    /// <summary>Sparks of metal on stone, which fly along the object's z axis and fall.</summary>
    public static ParticleSystem Sparks(int count = 30) => Burst("Sparks", count, sparks =>
    {
        sparks.Shape = ParticleShape.Spark;
        sparks.Spread = 0.42f;
        sparks.Speed = 3.4f;
        sparks.FallAcceleration = 6;
        sparks.Lifetime = 0.35f;
        sparks.StartSize = 0.26f;
        sparks.EndSize = 0.13f;
        sparks.StartColor = Color.Rgb(0xFFCC33);
        sparks.EndColor = Color.Rgb(0xFF7A10);
        sparks.Glow = 0.6f;
    });

    public static ParticleSystem Confetti(int count = 60) => Burst("Confetti", count, flakes =>
    {
        flakes.Shape = ParticleShape.Flake;
        flakes.Spread = 0.5f;
        flakes.Speed = 8;
        flakes.FallAcceleration = 9;
        flakes.Drag = 1.5f;
        flakes.Lifetime = 2.5f;
        flakes.StartSize = 0.09f;
        flakes.EndSize = 0.09f;
        flakes.StartColor = Color.Rgb(0xFFC445);
        flakes.EndColor = Color.Rgb(0xFF7B3A);
        flakes.Transform.LocalEulerAngles = new Vector3(-90, 0, 0);
    });

    /// <summary>Snow that falls in a wide area around the object.</summary>
    public static ParticleSystem Snow() => Make("Snow", snow =>
    {
        snow.Shape = ParticleShape.Speck;
        snow.StartShape = EmissionShape.Box;
        snow.StartExtents = new Vector3(12, 0.5f, 12);
        snow.Rate = 60;
        snow.Lifetime = 6;
        snow.Speed = 0.3f;
        snow.Spread = 1;
        snow.FallAcceleration = 4;
        snow.Drag = 1.2f;
        snow.StartSize = 0.06f;
        snow.EndSize = 0.06f;
        snow.StartColor = Color.White.WithAlpha(0.9f);
        snow.EndColor = Color.White.WithAlpha(0.7f);
        snow.FadeDistance = 5;
    });

    /// <summary>Thin streaks that show a stream of air. Their blue stands out from both pale and dark floors.</summary>
    public static Wind Wind(Transform parent)
    {
        var blue = Color.Rgb(0x1668B8);
        var streaks = Make("Wind", wind =>
        {
            wind.Shape = ParticleShape.Spark;
            wind.Spread = 0;
            wind.RandomVariation = 0.25f;
            wind.StartSize = 0.1f;
            wind.EndSize = 0.5f;
            wind.StartColor = blue.WithAlpha(0.9f);
            wind.EndColor = blue.WithAlpha(0);
        });
        streaks.Transform.SetParent(parent, keepWorld: false);
        return streaks.SceneObject.AddComponent<Wind>();
    }

    private static void StyleAsPuffs(ParticleSystem dust)
    {
        dust.StartSize = 0.16f;
        dust.EndSize = 0.46f;
        dust.StartColor = TemplateMaterials.Light.Color.WithAlpha(0.42f);
        dust.EndColor = TemplateMaterials.Light.Color.WithAlpha(0);
        dust.FallAcceleration = -0.4f;
    }

    /// <summary>Turns a burst, which plays once and then destroys its object, into an effect that only plays when Emit is called.</summary>
    public static ParticleSystem AsReusable(this ParticleSystem burst)
    {
        EngineObject.DestroyNow(burst.GetComponent<EmitOnStart>());
        burst.DestroyWhenDone = false;
        return burst;
    }

    /// <summary>Creates an effect that emits all its particles on start. The object is destroyed when the last particle is gone.</summary>
    private static ParticleSystem Burst(string name, int count, Action<ParticleSystem> configure)
    {
        var particles = Make(name, configure);
        particles.Emission = false;
        particles.DestroyWhenDone = true;
        particles.SceneObject.AddComponent<EmitOnStart>().Count = count;
        return particles;
    }

    private static ParticleSystem Make(string name, Action<ParticleSystem> configure)
    {
        var particles = new SceneObject(name).AddComponent<ParticleSystem>();
        particles.ShadowCasting = ShadowCastingMode.Off;
        configure(particles);
        return particles;
    }
}
