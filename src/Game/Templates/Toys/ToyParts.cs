using Rollendra.Engine.Graphics;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Templates;

/// <summary>Parts that many models have in common, such as eyes, springs and particles.</summary>
internal static class ToyParts
{
    /// <summary>Adds a parent for parts that wobble each time <see cref="Jiggle.Play"/> is called.</summary>
    /// <param name="swell">Added to the object's scale at first, before it swings back.</param>
    /// <param name="shift">Added to the object's position at first, in units.</param>
    /// <param name="lean">Rotation at first, in degrees, in the direction of the push that is passed to Play().</param>
    public static Jiggle AddJiggle(Transform parent, Vector3 swell = default, Vector3 shift = default, float lean = 0)
    {
        var jiggle = new SceneObject("Spring", parent).AddComponent<Jiggle>();
        jiggle.swell = swell;
        jiggle.shift = shift;
        jiggle.lean = lean;
        jiggle.Enabled = false;
        return jiggle;
    }

    /// <summary>Adds golden sparks for a harmless hit. None are emitted until the caller calls Emit.</summary>
    public static ParticleSystem AddStars(Transform parent)
    {
        var stars = AddIdleParticles("Stars", parent, ParticleShape.Spark, Color.Rgb(0xFFC21A), Color.Rgb(0xFF8A10));
        stars.StartShape = EmissionShape.Ring;
        stars.StartExtents = Vector3.One * 0.45f;
        stars.Spread = 0.35f;
        stars.Speed = 8;
        stars.Drag = 6;
        stars.Lifetime = 0.4f;
        stars.StartSize = 0.42f;
        stars.EndSize = 0.16f;
        stars.Glow = 0.1f;
        return stars;
    }

    /// <summary>Creates an object that shows the mesh.</summary>
    public static MeshRenderer CreatePart(string name, Transform? parent, Mesh mesh, params Material[] materials)
    {
        var root = new SceneObject(name, parent);
        root.AddComponent<MeshFilter>().SharedMesh = mesh;
        var renderer = root.AddComponent<MeshRenderer>();
        renderer.SharedMaterials = materials;
        return renderer;
    }

    public static MeshRenderer WithoutShadow(this MeshRenderer renderer)
    {
        renderer.ShadowCasting = ShadowCastingMode.Off;
        return renderer;
    }

    /// <summary>Adds a particle system that emits nothing until the caller calls Emit or turns on its emission.</summary>
    public static ParticleSystem AddIdleParticles(
        string name, Transform? parent, ParticleShape shape, Color start, Color end, int maxParticles = 80)
    {
        var particles = new SceneObject(name, parent).AddComponent<ParticleSystem>();
        particles.Shape = shape;
        particles.StartColor = start;
        particles.EndColor = end;
        particles.Emission = false;
        particles.MaxParticles = maxParticles;
        particles.ShadowCasting = ShadowCastingMode.Off;
        return particles;
    }

    /// <summary>Makes an enemy wobble when a ball runs into it, with stars and a sound.</summary>
    /// <returns>The object that wobbles. Attach the visible parts to it.</returns>
    public static Jiggle AddWobbleWhenHit(SceneObject toy, float lean)
    {
        var knock = toy.AddComponent<Knock>();
        knock.wobble = AddJiggle(toy.Transform, lean: lean);
        knock.wobble.seconds = 0.8f;
        knock.stars = AddStars(toy.Transform);
        knock.sound = Sounds.Find("figure-contact");
        return knock.wobble;
    }

    /// <summary>Adds a flat sign for the floor. It is hidden until the caller enables it.</summary>
    public static MeshRenderer AddHiddenFloorSign(Toy sign, Transform parent)
    {
        var renderer = sign.CreateMoving(parent).GetComponent<MeshRenderer>()!;
        renderer.ShadowCasting = ShadowCastingMode.Off;
        renderer.Enabled = false;
        return renderer;
    }

    /// <summary>A coil spring around the y axis, centred on the origin.</summary>
    public static Mesh Coil(float radius, float length, int turns, float wireRadius)
    {
        const int stepsPerTurn = 12;
        var steps = turns * stepsPerTurn;
        var path = Enumerable.Range(0, steps + 1)
            .Select(i => Quaternion.Euler(0, 360f * i / stepsPerTurn, 0) * new Vector3(radius, length * i / steps - length / 2, 0));
        return ToyShapes.Wire([.. path], wireRadius, Vector3.Up, segments: 6);
    }

    /// <summary>Adds a pair of eyes that look along z and slightly up, towards the chase camera.</summary>
    /// <param name="position">Centre of the right eye.</param>
    public static Toy AddEyes(this Toy toy, Vector3 position, float size)
    {
        var pupil = position + new Vector3(-0.03f, 0.14f, 0.26f) * size;
        return toy
            .AddPair(TemplateMaterials.White, ToyShapes.Bead, position, size: Vector3.One * size)
            .AddPair(TemplateMaterials.Iron, ToyShapes.Bead, pupil, size: Vector3.One * (size * 0.52f));
    }
}
