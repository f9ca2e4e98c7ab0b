/*
 * Builds the loose pieces that marble skins use: shards, dust, sparkles, sparks, snow and a
 * Christmas hat. There are two routes. Register hands factories to TemplateRegistry under the
 * public paths, and skins store such a path in a prefab field. The Add methods instead build an
 * effect at once as a child of the skin that is being set up, and most return it so that the skin
 * can keep a reference. Nearly all particle effects made here start from MakeParticles and then
 * set their own motion and size.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Templates;

/// <summary>Templates of objects and particles that belong to skins, such as shards, sparks and a hat.</summary>
internal static class SkinParts
{
    /// <summary>
    /// These paths are both the registry keys and the values that SkinTemplates puts into prefab
    /// fields, so both sides stay in step when a path changes here.
    /// </summary>
    public const string Shards = Folder + "Shards";
    public const string Sparkles = Folder + "Sparkles";
    public const string DustTrail = Folder + "Dust Trail";
    public const string LandingRing = Folder + "Landing Ring";
    public const string HitDust = Folder + "Hit Dust";
    public const string Snow = Folder + "Snow";
    public const string Hat = Folder + "Hat";

    private const string Folder = "Entities/Actor/Parts/";

    /// <summary>
    /// The order matters. AddConfetti picks yellow and violet by index, and the rainbow skin's
    /// trail takes the colours as stripes in this order.
    /// </summary>
    public static readonly Color[] RainbowColors =
        [Color.Rgb(0xFF3333), Color.Rgb(0xFF9A2E), Color.Rgb(0xFFDD3B), Color.Rgb(0x5CB725), Color.Rgb(0x3A7BFF), Color.Rgb(0x9B4DFF)];

    /// <summary>
    /// Called by SkinTemplates.Register. The particle makers return a ParticleSystem, so lambdas
    /// unwrap the SceneObject that the registry takes.
    /// </summary>
    public static void Register()
    {
        TemplateRegistry.Register(Shards, MakeShards);
        TemplateRegistry.Register(Sparkles, () => MakeSparkles().SceneObject);
        TemplateRegistry.Register(DustTrail, () => EffectTemplates.DustTrail().SceneObject);
        TemplateRegistry.Register(LandingRing, () => EffectTemplates.LandingRing().SceneObject);
        TemplateRegistry.Register(HitDust, () => MakeHitDust().SceneObject);
        TemplateRegistry.Register(Snow, () => EffectTemplates.Snow().SceneObject);
        TemplateRegistry.Register(Hat, MakeHat);
    }

    /// <summary>
    /// Builds one physical object per mesh in ShardMeshes.Pieces, all below a root that carries the
    /// Shatter component.
    /// </summary>
    private static SceneObject MakeShards()
    {
        var root = new SceneObject("Shards") { Layer = Layers.Shards };
        var shatter = root.AddComponent<Shatter>();
        shatter.explosionModifier = 10;
        shatter.breakSound = Sounds.Find("ball-break");
        foreach (var piece in ShardMeshes.Pieces)
        {
            // The layer is set on each shard as well as on the root, because the colliders sit on
            // the shards.
            var shard = new SceneObject("Shard", root.Transform) { Layer = Layers.Shards };
            shard.AddComponent<MeshFilter>().SharedMesh = piece;
            shard.AddComponent<MeshRenderer>();
            shard.AddComponent<MeshCollider>().Mesh = piece;
            shard.AddComponent<Rigidbody>();
            // Pulls shards down with the force constant from BallTemplates, so a change to it
            // there also reaches the shards.
            shard.AddComponent<ConstantForce>().Force = Vector3.Down * BallTemplates.GravityForce;
        }

        return root;
    }

    /// <summary>
    /// Without an owner the effect is a root object, as a registered template needs. With an owner
    /// it becomes a child of that object.
    /// </summary>
    private static ParticleSystem MakeParticles(string name, SceneObject? owner, ParticleShape shape, Color start, Color end) =>
        ToyParts.AddIdleParticles(name, owner?.Transform, shape, start, end, maxParticles: 1000);

    /// <summary>
    /// The end colour has zero alpha, so sparkles fade out while they shrink from 0.13 to 0.05.
    /// </summary>
    private static ParticleSystem MakeSparkles()
    {
        var particles = MakeParticles("Sparkles", null, ParticleShape.Light, Color.Rgb(0xFFF6D8), Color.Rgb(0xB7A6FF).WithAlpha(0));
        particles.Lifetime = 0.7f;
        particles.Speed = 3.5f;
        particles.Spread = 1;
        particles.FallAcceleration = 5;
        particles.Drag = 1;
        particles.StartSize = 0.13f;
        particles.EndSize = 0.05f;
        particles.Glow = 0.5f;
        return particles;
    }

    private static ParticleSystem MakeHitDust()
    {
        var light = TemplateMaterials.Light.Color;
        var particles = MakeParticles("Hit Dust", null, ParticleShape.Dust, light.WithAlpha(0.5f), light.WithAlpha(0));
        particles.Lifetime = 0.8f;
        particles.Speed = 3;
        particles.Spread = 0.75f;
        particles.Drag = 3;
        particles.FallAcceleration = 1;
        particles.StartSize = 0.2f;
        particles.EndSize = 0.55f;
        // Each hit leaves an object of its own behind, which has to remove itself when its last
        // particle is gone.
        particles.DestroyWhenDone = true;
        return particles;
    }

    /// <summary>Adds the sparks of a metal marble that scrapes along walls.</summary>
    public static void AddSparks(SceneObject skin, MarbleRenderer marble)
    {
        // Sparks() makes a burst that plays at once and then destroys its object. AsReusable takes
        // both away, so that RimSparks can keep using the same system for as long as the skin
        // exists.
        var sparks = EffectTemplates.Sparks().AsReusable();
        sparks.Transform.SetParent(skin.Transform, keepWorld: false);
        var rimSparks = skin.AddComponent<RimSparks>();
        rimSparks.marble = marble;
        rimSparks.sparks = sparks;
    }

    /// <summary>
    /// Unlike the other effects here, this one turns emission on and runs continuously. At 14 dots
    /// per second that live 0.8 seconds, about 11 are visible at a time.
    /// </summary>
    public static ParticleSystem AddDots(SceneObject owner)
    {
        var particles = MakeParticles("Dots", owner, ParticleShape.Light, Color.White, Color.Rgb(0xFFE9A8).WithAlpha(0));
        particles.Rate = 14;
        particles.Lifetime = 0.8f;
        particles.Speed = 0.6f;
        particles.Spread = 1;
        particles.Emission = true;
        particles.StartShape = EmissionShape.Sphere;
        particles.StartExtents = Vector3.One;
        particles.StartSize = 0.08f;
        particles.EndSize = 0.02f;
        particles.Glow = 0.4f;
        return particles;
    }

    public static ParticleSystem AddConfetti(SceneObject owner)
    {
        // Indices 2 and 5 are the yellow 0xFFDD3B and the violet 0x9B4DFF. Each speck changes from
        // the first to the second during its life.
        var (yellow, violet) = (RainbowColors[2], RainbowColors[5]);
        var particles = MakeParticles("Confetti", owner, ParticleShape.Speck, yellow, violet);
        particles.Lifetime = 1.4f;
        particles.Speed = 7;
        particles.Spread = 1;
        particles.FallAcceleration = 9;
        particles.Drag = 1.5f;
        particles.StartSize = 0.09f;
        particles.EndSize = 0.03f;
        return particles;
    }

    public static ParticleSystem AddPumpkinPieces(SceneObject owner)
    {
        var particles = MakeParticles("Pieces", owner, ParticleShape.Flake, Color.White, Color.Rgb(0xD0C0B0));
        // Set after MakeParticles, so that the pumpkin texture replaces the material chosen there.
        particles.SharedMaterial = new Material(Material.ParticlesUnlit, "Pieces") { MainTexture = PumpkinMeshes.Piece };
        particles.Lifetime = 1.1f;
        particles.Speed = 6;
        particles.Spread = 1;
        particles.FallAcceleration = 16;
        particles.Drag = 0.8f;
        particles.StartSize = 0.2f;
        particles.EndSize = 0.14f;
        return particles;
    }

    public static ParticleSystem AddGoo(SceneObject owner)
    {
        var particles = MakeParticles("Goo", owner, ParticleShape.Speck, Color.Rgb(0xFFC34A), Color.Rgb(0xF0901C).WithAlpha(0));
        particles.Lifetime = 0.8f;
        particles.Speed = 4.5f;
        particles.Spread = 1;
        particles.FallAcceleration = 14;
        particles.Drag = 1;
        particles.StartSize = 0.06f;
        particles.EndSize = 0.05f;
        // The start and end sizes are almost equal, so the variety among the drops comes from this
        // value.
        particles.RandomVariation = 0.7f;
        return particles;
    }

    private static SceneObject MakeHat()
    {
        var root = new SceneObject("Hat");

        // The hat is scaled by the ball's radius, like every part of a skin. The cap reverses this, so that its parts have world units.
        var cap = new SceneObject("Cap", root.Transform);
        // The offset is divided too, because it is measured in the scaled units of the root. For a
        // radius r, the cap ends up 0.17 / r * r = 0.17 world units above the root's origin.
        cap.Transform.LocalPosition = new Vector3(0, 0.17f, 0) / BallTemplates.Radius;
        cap.Transform.LocalScale = Vector3.One / BallTemplates.Radius;
        // The cloth starts with an empty mesh of its own and shows nothing until that is filled.
        // FloppyHat receives its filter below.
        var cloth = ToyParts.CreatePart("Cloth", cap.Transform, new Mesh(), new Material(name: "Felt") { Color = Color.Rgb(0xD0182C) });
        var fur = new Material(name: "Fur") { Color = Color.White };
        fur.SetFloat("_Glossiness", 0);
        ToyParts.CreatePart("Rim", cap.Transform, SkinMeshes.Fur, fur);
        var bobble = ToyParts.CreatePart("Bobble", cap.Transform, MeshShapes.Sphere, fur);
        // The sphere mesh has a diameter of 1, so the bobble is 0.2 world units wide.
        bobble.Transform.LocalScale = Vector3.One * 0.2f;
        // Must run after the cloth, rim and bobble are created, since it reaches just the
        // renderers that exist by now.
        foreach (var part in root.GetComponentsInChildren<MeshRenderer>()) part.ShadowCasting = ShadowCastingMode.Off;
        var hat = cap.AddComponent<FloppyHat>();
        hat.cloth = cloth.GetComponent<MeshFilter>()!;
        hat.bobble = bobble.Transform;
        return root;
    }
}
