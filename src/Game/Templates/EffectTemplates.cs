using Rollendra.Engine.Graphics;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Templates;

/// <summary>Dust, sparks and what else flies about marbles.</summary>
public static class EffectTemplates
{
    /// <summary>What a rolling marble stirs up; its emission is on while the marble touches the ground.</summary>
    public static ParticleSystem DustTrail() => Make("Dust Trail", dust =>
    {
        Puffs(dust);
        (dust.Rate, dust.Lifetime, dust.Speed, dust.Spread) = (16, 0.65f, 0.25f, 1);
    });

    /// <summary>A ring of dust round the place where a marble landed.</summary>
    public static ParticleSystem LandingRing() => Burst("Landing Ring", 18, dust =>
    {
        Puffs(dust);
        (dust.From, dust.FromSize) = (EmissionShape.Ring, new Vector3(0.45f, 0, 0.45f));
        (dust.Lifetime, dust.Speed, dust.Drag, dust.Spread) = (0.5f, 1.6f, 3, 0.05f);
        (dust.StartSize, dust.EndSize) = (0.24f, 0.42f);
    });

    /// <summary>Metal on stone: bright lines that fly along the object's z axis and fall.</summary>
    public static ParticleSystem Sparks(int count = 30) => Burst("Sparks", count, sparks =>
    {
        (sparks.Shape, sparks.Spread, sparks.Speed, sparks.Fall) = (ParticleShape.Spark, 0.42f, 3.4f, 6);
        (sparks.Lifetime, sparks.StartSize, sparks.EndSize) = (0.35f, 0.26f, 0.13f);
        (sparks.StartColor, sparks.EndColor, sparks.Glow) = (Color.Rgb(0xFFCC33), Color.Rgb(0xFF7A10), 0.6f);
    });

    /// <summary>Coloured pieces that sail down: something was won or found.</summary>
    public static ParticleSystem Confetti(int count = 60) => Burst("Confetti", count, flakes =>
    {
        (flakes.Shape, flakes.Spread, flakes.Speed, flakes.Fall, flakes.Drag) = (ParticleShape.Flake, 0.5f, 8, 9, 1.5f);
        (flakes.Lifetime, flakes.StartSize, flakes.EndSize) = (2.5f, 0.09f, 0.09f);
        (flakes.StartColor, flakes.EndColor) = (Color.Rgb(0xFFC445), Color.Rgb(0xFF7B3A));
        flakes.Transform.LocalEulerAngles = new Vector3(-90, 0, 0);
    });

    /// <summary>Flakes that fall from a wide cloud over their object.</summary>
    public static ParticleSystem Snow() => Make("Snow", snow =>
    {
        (snow.Shape, snow.From, snow.FromSize) = (ParticleShape.Speck, EmissionShape.Box, new Vector3(12, 0.5f, 12));
        (snow.Rate, snow.Lifetime, snow.Speed, snow.Spread, snow.Fall, snow.Drag) = (60, 6, 0.3f, 1, 4, 1.2f);
        (snow.StartSize, snow.EndSize) = (0.06f, 0.06f);
        (snow.StartColor, snow.EndColor) = (Color.White.WithAlpha(0.9f), Color.White.WithAlpha(0.7f));
    });

    /// <summary>Thin white streaks that fly with a stream of air.</summary>
    public static Wind Wind(Transform parent)
    {
        var streaks = Make("Wind", wind =>
        {
            (wind.Shape, wind.Spread, wind.Variety) = (ParticleShape.Spark, 0, 0.25f);
            (wind.StartSize, wind.EndSize) = (0.1f, 0.5f);
            (wind.StartColor, wind.EndColor) = (Color.White.WithAlpha(0.75f), Color.White.WithAlpha(0));
        });
        streaks.Transform.SetParent(parent, keepWorld: false);
        return streaks.SceneObject.AddComponent<Wind>();
    }

    private static void Puffs(ParticleSystem dust)
    {
        (dust.StartSize, dust.EndSize) = (0.16f, 0.46f);
        (dust.StartColor, dust.EndColor) = (TemplateMaterials.Light.Color.WithAlpha(0.42f), TemplateMaterials.Light.Color.WithAlpha(0));
        dust.Fall = -0.4f;
    }

    /// <summary>All at once; the object goes with its last particle.</summary>
    private static ParticleSystem Burst(string name, int count, Action<ParticleSystem> settle)
    {
        var made = Make(name, settle);
        (made.Emission, made.DestroyWhenDone) = (false, true);
        made.SceneObject.AddComponent<EmitOnStart>().Count = count;
        return made;
    }

    private static ParticleSystem Make(string name, Action<ParticleSystem> settle)
    {
        var made = new SceneObject(name).AddComponent<ParticleSystem>();
        made.ShadowCasting = ShadowCastingMode.Off;
        settle(made);
        return made;
    }
}
