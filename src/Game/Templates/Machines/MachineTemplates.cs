using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Templates;

/// <summary>What works along the track by itself: blades, hammers, gloves, emitters, slimes and vacuums.</summary>
internal static class MachineTemplates
{
    private const string Stain = "Parts/Slime Stain";

    private static readonly (string Id, Func<string, SceneObject> Build)[] all =
    [
        ("Knife", Knife),
        ("Saw", Saw),
        ("Mace", Mace),
        ("Punch", Punch),
        ("Emitter", Emitter),
        ("Slime", Slime),
        ("Vacuum", Vacuum),
    ];

    public static void Register()
    {
        TemplateRegistry.Register(Stain, MakeStain);
        foreach (var (id, build) in all) TemplateRegistry.Register($"Static/{id}", () => build(id));
    }

    /// <summary>Lies in the floor.</summary>
    private static SceneObject Knife(string id)
    {
        var made = BlockTemplate.Make(id);
        var knife = made.AddComponent<Knife>();
        knife.path = new BezierCurve([new BezierPoint(new Vector3(-2, 0, 0)), new BezierPoint(new Vector3(2, 0, 0))]);
        knife.blade = MachineToys.Fin.Hang(made.Transform).Carrying();
        knife.blade.SceneObject.AddComponent<TriggerCallback>();
        Box(knife.blade, center: new(0, 0.55f, 0), size: new(0.2f, 1.1f, 1.2f)).IsTrigger = true;
        knife.stripes = Line(made, FloorMark.Lift, TemplateMaterials.Hazard, TemplateMaterials.White).GetComponent<MeshFilter>()!;
        var gap = new Material(Material.Unlit, "Slot") { Color = Color.Rgb(0x1A1620) };
        knife.slot = Line(made, FloorMark.Lift + 0.01f, gap, gap);
        knife.sparks = MachineEffects.Sparks(made.Transform, speed: 4.5f);
        var fragment = made.AddComponent<KnifeFragment>();
        fragment.knife = knife;
        made.AddComponent<KnifeRenderFragment>().knifeFragment = fragment;
        return made;
    }

    /// <summary>Stands on the block that it cuts; nothing of it is solid.</summary>
    private static SceneObject Saw(string id)
    {
        var made = BlockTemplate.Make(id);
        var saw = made.AddComponent<Saw>();
        saw.dashes = Line(made, FloorMark.Lift, TemplateMaterials.Hazard, TemplateMaterials.White).GetComponent<MeshFilter>()!;
        saw.dust = MachineEffects.Dust(made.Transform, radius: 1);

        var blade = saw.blade = Child("Blade", made.Transform).Carrying().SceneObject.AddComponent<SawAnimation>();
        var axle = new Vector3(0, 0.95f, 0);
        blade.sawBlade = Child("Bobbing", blade.Transform);
        blade.disc = MachineToys.SawDisc.Hang(blade.sawBlade, axle);
        MachineToys.SawBody.Hang(blade.sawBlade, axle);
        blade.sawIns = Sounds.Find("saw-burst");
        blade.chips = MachineEffects.Bits(blade.Transform, ParticleShape.Flake, Color.Rgb(0xD9A05B), size: 0.09f, speed: 7);
        blade.chips.Transform.LocalEulerAngles = new Vector3(-130, 0, 0);
        blade.kerf = Child("Kerf", blade.Transform, Vector3.Up * 0.08f).SceneObject.AddComponent<TrailRenderer>();
        blade.kerf.Ground = made.Transform;
        blade.kerf.Time = 60;
        blade.kerf.StartWidth = blade.kerf.EndWidth = 0.2f;
        blade.kerf.StartColor = blade.kerf.EndColor = TemplateMaterials.Iron.Color;
        blade.kerf.Enabled = false;
        made.Bind("saw", saw);
        return made;
    }

    /// <summary>Its axle has to be half a unit above the floor. The head rests along z and strikes on the other side.</summary>
    private static SceneObject Mace(string id)
    {
        var made = BlockTemplate.Make(id);
        var mace = made.AddComponent<MaceEnemy>();
        var stand = MachineToys.MaceStand.Stand(made.Transform).Transform;
        Box(stand, center: new(0, -0.2f, 0), size: new(1.05f, 1.2f, 0.85f), Layers.IgnoreRaycast);

        mace.swing = MachineToys.MaceHub.Hang(made.Transform).Carrying();
        mace.arm = MachineToys.MaceArm.Hang(mace.swing);
        Box(mace.arm, center: new(0, 0, 0.5f), size: new(0.3f, 0.3f, 1), Layers.IgnoreRaycast).Surface = Surface.Ice();
        mace.head = Child("Head", mace.swing);
        mace.recoil = Squashed(mace.head, 0.25f);
        mace.spikes = MachineToys.MaceHead.Hang(mace.recoil.Transform);
        mace.headCollider = Sphere(mace.head, MachineToys.HeadRadius, trigger: false);
        mace.headCollider.Surface = Surface.Ice();
        var volume = mace.head.SceneObject.AddComponent<BreakBallOnContact>();
        volume.trigger = Sphere(mace.head, MachineToys.HeadRadius * 1.1f, trigger: true);
        volume.trigger.Enabled = false;
        mace.breakBallOnContact = [volume];

        mace.dent = Mark(MachineToys.Dent, made.Transform, Vector3.Zero);
        mace.warning = MachineToys.DentWarning.Hang(mace.dent, Vector3.Up * 0.01f);
        mace.warning.LocalScale = Vector3.Up;
        mace.warning.GetComponent<MeshRenderer>()!.ShadowCasting = ShadowCastingMode.Off;
        mace.particles = MachineEffects.Sparks(made.Transform, speed: 9);
        mace.particles.Spread = 0.7f;
        mace.dust = MachineEffects.Dust(made.Transform, radius: 0.8f);
        mace.hitAudioClip = Sounds.Find("mace-slam");
        made.Bind("mace", mace);
        made.AddComponent<RendererFragment>();
        return made;
    }

    /// <summary>Stands on the floor and strikes towards its own -z.</summary>
    private static SceneObject Punch(string id)
    {
        var made = BlockTemplate.Make(id);
        var punch = made.AddComponent<Punch>();
        punch.punchTime = 0.15f;
        punch.retractTime = 0.6f;
        punch.interval = 1.2f;
        Box(MachineToys.GlovePost.Stand(made.Transform).Transform, center: new(0, 0.55f, 0.55f), size: new(1.5f, 1.8f, 1.2f));
        punch.enclosure = Squashed(made.Transform, -0.14f);
        MachineToys.GloveBox.Hang(punch.enclosure.Transform);

        var home = new Vector3(0, 0.66f, 0);
        punch.glove = Child("Glove", made.Transform, home).Carrying();
        punch.glove.SceneObject.AddComponent<CollisionCallback>();

        // Slippery, because with friction a blow would drive a spinning marble into the floor.
        Box(punch.glove, center: new(0, 0, -0.1f), size: new(1.2f, 1.2f, 2)).Surface = Surface.Ice();
        punch.leather = MachineToys.Glove.Hang(punch.glove);
        punch.sleeve = Child("Sleeve", made.Transform, home);
        Box(punch.sleeve, center: new(0, 0, 0.3f), size: new(1.2f, 1.2f, 1.7f)).Surface = Surface.Ice();
        punch.spring = MachineToys.Spring.Hang(made.Transform, home + Vector3.Forward * 0.5f);
        punch.spring.LocalScale = new Vector3(1, 1, 0.5f);
        punch.stars = ToyParts.Stars(made.Transform);

        foreach (var ahead in (float[])[1.9f, 2.6f, 3.3f]) Mark(MachineToys.Chevron, made.Transform, new(0, FloorMark.Lift, -ahead));
        made.AddComponent<PunchFragment>();
        made.AddComponent<RendererFragment>();
        return made;
    }

    /// <summary>Has to be placed one unit above the floor, so that its posts reach down to it. Boulders set off along its z axis.</summary>
    private static SceneObject Emitter(string id)
    {
        var made = BlockTemplate.Make(id).Pointing(Vector3.Forward * 2.5f);
        var emitter = made.AddComponent<Emitter>();
        emitter.lifespan = 6;
        emitter.interval = 2;
        var gate = MachineToys.Gate.Stand(made.Transform).Transform;
        foreach (var side in (float[])[-1, 1])
            Box(gate, center: new(side * MachineToys.GateHalfWidth, -0.2f, 0), size: new(0.3f, 1.6f, 0.3f));
        emitter.hopper = Squashed(Child("Spout", made.Transform, Vector3.Up * 0.85f), -0.22f);
        MachineToys.Hopper.Hang(emitter.hopper.Transform);
        emitter.drop = MachineToys.Boulder.Hang(made.Transform);
        emitter.puff = MachineEffects.Dust(made.Transform, radius: 0.4f);

        var fragment = made.AddComponent<EmitterFragment>();
        fragment.emitter = emitter;
        fragment.fallback = emitter.toEmit = MakeBoulder(made.Transform);
        made.AddComponent<RendererFragment>();
        return made;
    }

    private static SceneObject MakeBoulder(Transform parent)
    {
        const float mass = 4, pull = 50;
        var boulder = MachineToys.Boulder.Hang(parent).SceneObject;
        boulder.Active = false;
        Sphere(boulder.Transform, MachineToys.BoulderRadius, trigger: false);
        var body = boulder.AddComponent<Rigidbody>();
        body.Mass = mass;
        body.MaxAngularVelocity = float.PositiveInfinity;
        boulder.AddComponent<ConstantForce>().Force = Vector3.Down * (mass * pull);
        boulder.AddComponent<Boulder>();
        return boulder;
    }

    /// <summary>Stands on the floor. Marbles roll through it, and come out sticky.</summary>
    private static SceneObject Slime(string id)
    {
        var made = BlockTemplate.Make(id);
        made.Transform.Carrying();
        Sphere(made.Transform, 0.7f, trigger: true).Center = Vector3.Up * 0.4f;
        made.AddComponent<SlimeEffectOnTouch>();

        var slime = made.AddComponent<SlimeAi>();
        slime.Duration = 0.6f;
        slime.rotationSpeed = 120;
        slime.Range = 0.8f;
        slime.SpawnTime = 0.8f;
        slime.SpawnSizeMin = 0.5f;
        slime.SpawnSizeMax = 1;
        slime.SpawnMoveTime = 4;
        slime.SpawnDissapearTime = 2;
        slime.SlimeAnimationPrefab = Stain;
        slime.slimeSound = Sounds.Find("slime-hop");
        slime.body = Child("Body", made.Transform);
        slime.recoil = Squashed(slime.body, 0.45f);
        CreatureToys.SlimeBody.Hang(slime.recoil.Transform);
        slime.drops = MachineEffects.Bits(made.Transform, ParticleShape.Speck, TemplateMaterials.Slime.Color, size: 0.15f, speed: 5);
        slime.drops.From = EmissionShape.Sphere;
        slime.drops.FromSize = Vector3.One * 0.7f;
        made.AddComponent<SlimeFragment>();
        return made;
    }

    private static SceneObject MakeStain()
    {
        var made = new SceneObject("Stain");
        Sphere(made.Transform, CreatureToys.StainRadius * 0.7f, trigger: true);
        var stain = made.AddComponent<SlimeAnimation>();
        stain.touch = made.AddComponent<SlimeEffectOnTouch>();
        stain.puddle = CreatureToys.Stain.Hang(made.Transform);
        stain.puddle.GetComponent<MeshRenderer>()!.ShadowCasting = ShadowCastingMode.Off;
        return made;
    }

    /// <summary>Its hatch lies in the floor.</summary>
    private static SceneObject Vacuum(string id)
    {
        var made = BlockTemplate.Make(id);
        var vacuum = made.AddComponent<VacuumEnemy>();
        vacuum.sphereCollider = Sphere(made.Transform, 5, trigger: true);
        vacuum.forceZone = Sphere(Child("Pull", made.Transform), 5, trigger: true).SceneObject.AddComponent<ForcePoint>();
        vacuum.forceZone.Range = 5;
        vacuum.forceZone.Force = 60;
        vacuum.vacuumSound = Sounds.Find("vacuum");
        vacuum.windParticles = MachineEffects.Suction(made.Transform);
        vacuum.windParticles.Transform.LocalPosition = Vector3.Up * 0.9f;
        Mark(CreatureToys.Hatch, made.Transform, Vector3.Up * FloorMark.Lift);

        var machine = vacuum.VacuumGeometry = Child("Machine", made.Transform).Carrying();
        vacuum.face = Child("Face", machine);
        vacuum.face.LocalEulerAngles = Vector3.Up * 135;
        var opening = Sphere(Child("Mouth", machine, Vector3.Up * 0.5f), 0.8f, trigger: true);
        var mouth = vacuum.mouth = opening.SceneObject.AddComponent<VacuumSuck>();
        mouth.path = [.. ((float[])[1.9f, 1, 0.2f]).Select(height => Child("Throat", machine, Vector3.Up * height))];
        mouth.throat = Squashed(vacuum.face, -0.3f);
        CreatureToys.Vacuum.Hang(mouth.throat.Transform);
        mouth.burp = MachineEffects.Dust(mouth.path[0], radius: 0.3f);
        made.Bind("vacuum", vacuum);
        return made;
    }

    private static Transform Child(string name, Transform parent, Vector3 at = default)
    {
        var child = new SceneObject(name, parent).Transform;
        child.LocalPosition = at;
        return child;
    }

    /// <param name="depth">The fraction of its height that it loses at a blow. Below 0, it is stretched instead.</param>
    private static Jiggle Squashed(Transform parent, float depth) => ToyParts.Springy(parent, swell: new Vector3(0.6f, -1, 0.6f) * depth);

    /// <summary>Parts that move in physics steps need a body, so that they are drawn smoothly between two steps.</summary>
    private static Transform Carrying(this Transform part)
    {
        part.SceneObject.AddComponent<Rigidbody>().IsKinematic = true;
        return part;
    }

    private static BoxCollider Box(Transform part, Vector3 center, Vector3 size, int layer = Layers.Default)
    {
        part.SceneObject.Layer = layer;
        var box = part.SceneObject.AddComponent<BoxCollider>();
        box.Center = center;
        box.Size = size;
        return box;
    }

    private static SphereCollider Sphere(Transform part, float radius, bool trigger)
    {
        var sphere = part.SceneObject.AddComponent<SphereCollider>();
        sphere.Radius = radius;
        sphere.IsTrigger = trigger;
        return sphere;
    }

    private static Transform Mark(Toy sign, Transform parent, Vector3 at)
    {
        var mark = sign.Hang(parent, at);
        mark.GetComponent<MeshRenderer>()!.ShadowCasting = ShadowCastingMode.Off;
        mark.SceneObject.AddComponent<FloorMark>();
        return mark;
    }

    /// <summary>A band on the floor, whose mesh follows the block's path.</summary>
    private static MeshRenderer Line(SceneObject owner, float height, params Material[] materials)
    {
        var made = Child("Line", owner.Transform, Vector3.Up * height).SceneObject;
        made.AddComponent<MeshFilter>();
        var renderer = made.AddComponent<MeshRenderer>();
        renderer.SharedMaterials = materials;
        renderer.ShadowCasting = ShadowCastingMode.Off;
        renderer.Restless = true;
        return renderer;
    }
}
