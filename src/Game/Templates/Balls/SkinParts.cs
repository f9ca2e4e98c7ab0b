using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Templates;

/// <summary>Objects and particles that belong to skins, such as shards, sparks and a hat.</summary>
internal static class SkinParts
{
    public const string Shards = Folder + "Shards";
    public const string Sparkles = Folder + "Sparkles";
    public const string DustTrail = Folder + "Dust Trail";
    public const string LandingRing = Folder + "Landing Ring";
    public const string HitDust = Folder + "Hit Dust";
    public const string Snow = Folder + "Snow";
    public const string Hat = Folder + "Hat";

    private const string Folder = "Entities/Actor/Parts/";

    public static readonly Color[] RainbowColors =
        [Color.Rgb(0xFF3333), Color.Rgb(0xFF9A2E), Color.Rgb(0xFFDD3B), Color.Rgb(0x5CB725), Color.Rgb(0x3A7BFF), Color.Rgb(0x9B4DFF)];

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

    private static SceneObject MakeShards()
    {
        var made = new SceneObject("Shards") { Layer = Layers.Shards };
        var shatter = made.AddComponent<Shatter>();
        shatter.explosionModifier = 10;
        shatter.breakSound = Sounds.Find("ball-break");
        foreach (var piece in ShardMeshes.Pieces)
        {
            var shard = new SceneObject("Shard", made.Transform) { Layer = Layers.Shards };
            shard.AddComponent<MeshFilter>().SharedMesh = piece;
            shard.AddComponent<MeshRenderer>();
            shard.AddComponent<MeshCollider>().Mesh = piece;
            shard.AddComponent<Rigidbody>();
            shard.AddComponent<ConstantForce>().Force = Vector3.Down * BallTemplates.GravityForce;
        }

        return made;
    }

    private static ParticleSystem MakeParticles(string name, SceneObject? owner, ParticleShape shape, Color start, Color end) =>
        ToyParts.AddIdleParticles(name, owner?.Transform, shape, start, end, mostParticles: 1000);

    private static ParticleSystem MakeSparkles()
    {
        var made = MakeParticles("Sparkles", null, ParticleShape.Light, Color.Rgb(0xFFF6D8), Color.Rgb(0xB7A6FF).WithAlpha(0));
        made.Lifetime = 0.7f;
        made.Speed = 3.5f;
        made.Spread = 1;
        made.Fall = 5;
        made.Drag = 1;
        made.StartSize = 0.13f;
        made.EndSize = 0.05f;
        made.Glow = 0.5f;
        return made;
    }

    private static ParticleSystem MakeHitDust()
    {
        var light = TemplateMaterials.Light.Color;
        var made = MakeParticles("Hit Dust", null, ParticleShape.Dust, light.WithAlpha(0.5f), light.WithAlpha(0));
        made.Lifetime = 0.8f;
        made.Speed = 3;
        made.Spread = 0.75f;
        made.Drag = 3;
        made.Fall = 1;
        made.StartSize = 0.2f;
        made.EndSize = 0.55f;
        made.DestroyWhenDone = true;
        return made;
    }

    /// <summary>Adds the sparks of a metal marble that scrapes along walls.</summary>
    public static void AddSparks(SceneObject skin, MarbleRenderer marble)
    {
        var sparks = EffectTemplates.Sparks();
        EngineObject.DestroyNow(sparks.GetComponent<EmitOnStart>());
        sparks.DestroyWhenDone = false;
        sparks.Transform.SetParent(skin.Transform, keepWorld: false);
        var rims = skin.AddComponent<RimSparks>();
        rims.marble = marble;
        rims.sparks = sparks;
    }

    public static ParticleSystem AddDots(SceneObject owner)
    {
        var made = MakeParticles("Dots", owner, ParticleShape.Light, Color.White, Color.Rgb(0xFFE9A8).WithAlpha(0));
        made.Rate = 14;
        made.Lifetime = 0.8f;
        made.Speed = 0.6f;
        made.Spread = 1;
        made.Emission = true;
        made.From = EmissionShape.Sphere;
        made.FromSize = Vector3.One;
        made.StartSize = 0.08f;
        made.EndSize = 0.02f;
        made.Glow = 0.4f;
        return made;
    }

    public static ParticleSystem AddConfetti(SceneObject owner)
    {
        var made = MakeParticles("Confetti", owner, ParticleShape.Speck, RainbowColors[2], RainbowColors[5]);
        made.Lifetime = 1.4f;
        made.Speed = 7;
        made.Spread = 1;
        made.Fall = 9;
        made.Drag = 1.5f;
        made.StartSize = 0.09f;
        made.EndSize = 0.03f;
        return made;
    }

    public static ParticleSystem AddPumpkinPieces(SceneObject owner)
    {
        var made = MakeParticles("Pieces", owner, ParticleShape.Flake, Color.Rgb(0xF0801C), Color.Rgb(0xC85A10));
        made.Lifetime = 1.1f;
        made.Speed = 6;
        made.Spread = 1;
        made.Fall = 16;
        made.Drag = 0.8f;
        made.StartSize = 0.14f;
        made.EndSize = 0.09f;
        return made;
    }

    public static ParticleSystem AddGoo(SceneObject owner)
    {
        var made = MakeParticles("Goo", owner, ParticleShape.Speck, Color.Rgb(0xFFC34A), Color.Rgb(0xF0901C).WithAlpha(0));
        made.Lifetime = 0.8f;
        made.Speed = 4.5f;
        made.Spread = 1;
        made.Fall = 14;
        made.Drag = 1;
        made.StartSize = 0.06f;
        made.EndSize = 0.05f;
        made.Variety = 0.7f;
        return made;
    }

    private static SceneObject MakeHat()
    {
        var made = new SceneObject("Hat");

        // The whole hat gets the scale of a skin, which is the ball's radius. The cap undoes that.
        var cap = new SceneObject("Cap", made.Transform);
        cap.Transform.LocalPosition = new Vector3(0, 0.17f, 0) / BallTemplates.Radius;
        cap.Transform.LocalScale = Vector3.One / BallTemplates.Radius;
        var cloth = ToyParts.CreatePart("Cloth", cap.Transform, new Mesh(), new Material(name: "Felt") { Color = Color.Rgb(0xD0182C) });
        var fur = new Material(name: "Fur") { Color = Color.White };
        fur.SetFloat("_Glossiness", 0);
        ToyParts.CreatePart("Rim", cap.Transform, SkinMeshes.Fur, fur);
        var bobble = ToyParts.CreatePart("Bobble", cap.Transform, MeshShapes.Sphere, fur);
        bobble.Transform.LocalScale = Vector3.One * 0.2f;
        foreach (var part in made.GetComponentsInChildren<MeshRenderer>()) part.ShadowCasting = ShadowCastingMode.Off;
        var hat = cap.AddComponent<FloppyHat>();
        hat.cloth = cloth.GetComponent<MeshFilter>()!;
        hat.bobble = bobble.Transform;
        return made;
    }
}
