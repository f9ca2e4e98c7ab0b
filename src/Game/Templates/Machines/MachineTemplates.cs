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
        ("Knife", MakeKnife),
        ("Saw", MakeSaw),
        ("Mace", MakeMace),
        ("Punch", MakePunch),
        ("Emitter", MakeEmitter),
        ("Slime", MakeSlime),
        ("Vacuum", MakeVacuum),
    ];

    public static void Register()
    {
        TemplateRegistry.Register(Stain, MakeStain);
        foreach (var (id, build) in all) TemplateRegistry.Register($"Static/{id}", () => build(id));
    }

    /// <summary>Lies in the floor.</summary>
    private static SceneObject MakeKnife(string id)
    {
        var block = BlockTemplate.Make(id);
        var knife = block.AddComponent<Knife>();
        knife.path = new BezierCurve([new BezierPoint(new Vector3(-2, 0, 0)), new BezierPoint(new Vector3(2, 0, 0))]);
        knife.blade = MachineToys.Fin.CreateMoving(block.Transform).WithKinematicBody();
        knife.blade.SceneObject.AddComponent<TriggerCallback>();
        AddBox(knife.blade, center: new(0, 0.55f, 0), size: new(0.2f, 1.1f, 1.2f)).IsTrigger = true;
        knife.stripes = AddFloorBand(block, FloorMark.Lift, TemplateMaterials.Hazard, TemplateMaterials.White).GetComponent<MeshFilter>()!;
        var gap = new Material(Material.Unlit, "Slot") { Color = Color.Rgb(0x1A1620) };
        knife.slot = AddFloorBand(block, FloorMark.Lift + 0.01f, gap, gap);
        knife.sparks = MachineEffects.AddSparks(block.Transform, speed: 4.5f);
        var fragment = block.AddComponent<KnifeFragment>();
        fragment.knife = knife;
        block.AddComponent<KnifeRenderFragment>().knifeFragment = fragment;
        return block;
    }

    /// <summary>Stands on the block that it cuts; nothing of it is solid.</summary>
    private static SceneObject MakeSaw(string id)
    {
        var block = BlockTemplate.Make(id);
        var saw = block.AddComponent<Saw>();
        saw.dashes = AddFloorBand(block, FloorMark.Lift, TemplateMaterials.Hazard, TemplateMaterials.White).GetComponent<MeshFilter>()!;
        saw.dust = MachineEffects.AddDust(block.Transform, radius: 1);

        var blade = saw.blade = AddChild("Blade", block.Transform).WithKinematicBody().SceneObject.AddComponent<SawAnimation>();
        var axle = new Vector3(0, 0.95f, 0);
        blade.sawBlade = AddChild("Bobbing", blade.Transform);
        blade.disc = MachineToys.SawDisc.CreateMoving(blade.sawBlade, axle);
        MachineToys.SawBody.CreateMoving(blade.sawBlade, axle);
        blade.sawIns = Sounds.Find("saw-burst");
        blade.chips = MachineEffects.AddBits(blade.Transform, ParticleShape.Flake, Color.Rgb(0xD9A05B), size: 0.09f, speed: 7);
        blade.chips.Transform.LocalEulerAngles = new Vector3(-130, 0, 0);
        blade.kerf = AddChild("Kerf", blade.Transform, Vector3.Up * 0.08f).SceneObject.AddComponent<TrailRenderer>();
        blade.kerf.Ground = block.Transform;
        blade.kerf.Time = 60;
        blade.kerf.StartWidth = blade.kerf.EndWidth = 0.2f;
        blade.kerf.StartColor = blade.kerf.EndColor = TemplateMaterials.Iron.Color;
        blade.kerf.Enabled = false;
        block.BindFields("saw", saw);
        return block;
    }

    /// <summary>The mace's axle has to be half a unit above the floor. Its head rests along z and strikes on the other side.</summary>
    private static SceneObject MakeMace(string id)
    {
        var block = BlockTemplate.Make(id);
        var mace = block.AddComponent<MaceEnemy>();
        var stand = MachineToys.MaceStand.CreateStatic(block.Transform).Transform;
        AddBox(stand, center: new(0, -0.2f, 0), size: new(1.05f, 1.2f, 0.85f), Layers.IgnoreRaycast);

        mace.swing = MachineToys.MaceHub.CreateMoving(block.Transform).WithKinematicBody();
        mace.arm = MachineToys.MaceArm.CreateMoving(mace.swing);
        AddBox(mace.arm, center: new(0, 0, 0.5f), size: new(0.3f, 0.3f, 1), Layers.IgnoreRaycast).Surface = Surface.Ice();
        mace.head = AddChild("Head", mace.swing);
        mace.recoil = AddSquash(mace.head, 0.25f);
        mace.spikes = MachineToys.MaceHead.CreateMoving(mace.recoil.Transform);
        mace.headCollider = AddSphere(mace.head, MachineToys.HeadRadius, trigger: false);
        mace.headCollider.Surface = Surface.Ice();
        var volume = mace.head.SceneObject.AddComponent<BreakBallOnContact>();
        volume.trigger = AddSphere(mace.head, MachineToys.HeadRadius * 1.1f, trigger: true);
        volume.trigger.Enabled = false;
        mace.breakBallOnContact = [volume];

        mace.dent = AddFloorMark(MachineToys.Dent, block.Transform, Vector3.Zero);
        mace.warning = MachineToys.DentWarning.CreateMoving(mace.dent, Vector3.Up * 0.01f);
        mace.warning.LocalScale = Vector3.Up;
        mace.warning.GetComponent<MeshRenderer>()!.ShadowCasting = ShadowCastingMode.Off;
        mace.particles = MachineEffects.AddSparks(block.Transform, speed: 9);
        mace.particles.Spread = 0.7f;
        mace.dust = MachineEffects.AddDust(block.Transform, radius: 0.8f);
        mace.hitAudioClip = Sounds.Find("mace-slam");
        block.BindFields("mace", mace);
        block.AddComponent<RendererFragment>();
        return block;
    }

    /// <summary>Stands on the floor and strikes towards its own -z.</summary>
    private static SceneObject MakePunch(string id)
    {
        var block = BlockTemplate.Make(id);
        var punch = block.AddComponent<Punch>();
        punch.punchTime = 0.15f;
        punch.retractTime = 0.6f;
        punch.interval = 1.2f;
        AddBox(MachineToys.GlovePost.CreateStatic(block.Transform).Transform, center: new(0, 0.55f, 0.55f), size: new(1.5f, 1.8f, 1.2f));
        punch.enclosure = AddSquash(block.Transform, -0.14f);
        MachineToys.GloveBox.CreateMoving(punch.enclosure.Transform);

        var home = new Vector3(0, 0.66f, 0);
        punch.glove = AddChild("Glove", block.Transform, home).WithKinematicBody();
        punch.glove.SceneObject.AddComponent<CollisionCallback>();

        // Slippery, because with friction a blow would drive a spinning marble into the floor.
        AddBox(punch.glove, center: new(0, 0, -0.1f), size: new(1.2f, 1.2f, 2)).Surface = Surface.Ice();
        punch.leather = MachineToys.Glove.CreateMoving(punch.glove);
        punch.sleeve = AddChild("Sleeve", block.Transform, home);
        AddBox(punch.sleeve, center: new(0, 0, 0.3f), size: new(1.2f, 1.2f, 1.7f)).Surface = Surface.Ice();
        punch.spring = MachineToys.Spring.CreateMoving(block.Transform, home + Vector3.Forward * 0.5f);
        punch.spring.LocalScale = new Vector3(1, 1, 0.5f);
        punch.stars = ToyParts.AddStars(block.Transform);

        foreach (var distance in (float[])[1.9f, 2.6f, 3.3f])
            AddFloorMark(MachineToys.Chevron, block.Transform, new(0, FloorMark.Lift, -distance));
        block.AddComponent<PunchFragment>();
        block.AddComponent<RendererFragment>();
        return block;
    }

    /// <summary>Has to be placed one unit above the floor, so that its posts reach down to it. Boulders set off along its z axis.</summary>
    private static SceneObject MakeEmitter(string id)
    {
        var block = BlockTemplate.Make(id).WithArrow(Vector3.Forward * 2.5f);
        var emitter = block.AddComponent<Emitter>();
        emitter.lifespan = 6;
        emitter.interval = 2;
        var gate = MachineToys.Gate.CreateStatic(block.Transform).Transform;
        foreach (var side in (float[])[-1, 1])
            AddBox(gate, center: new(side * MachineToys.GateHalfWidth, -0.2f, 0), size: new(0.3f, 1.6f, 0.3f));
        emitter.hopper = AddSquash(AddChild("Spout", block.Transform, Vector3.Up * 0.85f), -0.22f);
        MachineToys.Hopper.CreateMoving(emitter.hopper.Transform);
        emitter.drop = MachineToys.Boulder.CreateMoving(block.Transform);
        emitter.puff = MachineEffects.AddDust(block.Transform, radius: 0.4f);

        var fragment = block.AddComponent<EmitterFragment>();
        fragment.emitter = emitter;
        fragment.fallback = emitter.toEmit = MakeBoulder(block.Transform);
        block.AddComponent<RendererFragment>();
        return block;
    }

    private static SceneObject MakeBoulder(Transform parent)
    {
        const float mass = 4;
        var boulder = MachineToys.Boulder.CreateMoving(parent).SceneObject;
        boulder.Active = false;
        AddSphere(boulder.Transform, MachineToys.BoulderRadius, trigger: false);
        var body = boulder.AddComponent<Rigidbody>();
        body.Mass = mass;
        body.MaxAngularVelocity = float.PositiveInfinity;
        boulder.AddComponent<ConstantForce>().Force = Vector3.Down * (mass * BallTemplates.GravityForce);
        boulder.AddComponent<Boulder>();
        return boulder;
    }

    /// <summary>Stands on the floor. Marbles roll through it, and come out sticky.</summary>
    private static SceneObject MakeSlime(string id)
    {
        var block = BlockTemplate.Make(id);
        block.Transform.WithKinematicBody();
        AddSphere(block.Transform, 0.7f, trigger: true).Center = Vector3.Up * 0.4f;
        block.AddComponent<SlimeEffectOnTouch>();

        var slime = block.AddComponent<SlimeAi>();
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
        slime.body = AddChild("Body", block.Transform);
        slime.recoil = AddSquash(slime.body, 0.45f);
        CreatureToys.SlimeBody.CreateMoving(slime.recoil.Transform);
        slime.drops = MachineEffects.AddBits(block.Transform, ParticleShape.Speck, TemplateMaterials.Slime.Color, size: 0.15f, speed: 5);
        slime.drops.StartShape = EmissionShape.Sphere;
        slime.drops.StartExtents = Vector3.One * 0.7f;
        block.AddComponent<SlimeFragment>();
        return block;
    }

    private static SceneObject MakeStain()
    {
        var root = new SceneObject("Stain");
        AddSphere(root.Transform, CreatureToys.StainRadius * 0.7f, trigger: true);
        var stain = root.AddComponent<SlimeAnimation>();
        stain.touch = root.AddComponent<SlimeEffectOnTouch>();
        stain.puddle = CreatureToys.Stain.CreateMoving(root.Transform);
        stain.puddle.GetComponent<MeshRenderer>()!.ShadowCasting = ShadowCastingMode.Off;
        return root;
    }

    /// <summary>Makes the vacuum, whose hatch lies in the floor.</summary>
    private static SceneObject MakeVacuum(string id)
    {
        var block = BlockTemplate.Make(id);
        var vacuum = block.AddComponent<VacuumEnemy>();
        vacuum.sphereCollider = AddSphere(block.Transform, 5, trigger: true);
        vacuum.forceZone = AddSphere(AddChild("Pull", block.Transform), 5, trigger: true).SceneObject.AddComponent<ForcePoint>();
        vacuum.forceZone.Range = 5;
        vacuum.forceZone.Force = 60;
        vacuum.vacuumSound = Sounds.Find("vacuum");
        vacuum.windParticles = MachineEffects.AddSuction(block.Transform);
        vacuum.windParticles.Transform.LocalPosition = Vector3.Up * 0.9f;
        AddFloorMark(CreatureToys.Hatch, block.Transform, Vector3.Up * FloorMark.Lift);

        var machine = vacuum.VacuumGeometry = AddChild("Machine", block.Transform).WithKinematicBody();
        vacuum.face = AddChild("Face", machine);
        vacuum.face.LocalEulerAngles = Vector3.Up * 135;
        var opening = AddSphere(AddChild("Mouth", machine, Vector3.Up * 0.5f), 0.8f, trigger: true);
        var mouth = vacuum.mouth = opening.SceneObject.AddComponent<VacuumSuck>();
        mouth.path = [.. ((float[])[1.9f, 1, 0.2f]).Select(height => AddChild("Throat", machine, Vector3.Up * height))];
        mouth.throat = AddSquash(vacuum.face, -0.3f);
        CreatureToys.Vacuum.CreateMoving(mouth.throat.Transform);
        mouth.burp = MachineEffects.AddDust(mouth.path[0], radius: 0.3f);
        block.BindFields("vacuum", vacuum);
        return block;
    }

    private static Transform AddChild(string name, Transform parent, Vector3 position = default)
    {
        var child = new SceneObject(name, parent).Transform;
        child.LocalPosition = position;
        return child;
    }

    /// <summary>An empty part that can be squashed, together with everything that is attached to it.</summary>
    /// <param name="depth">The fraction of its height that it loses at a blow. Below 0, it is stretched instead.</param>
    private static Jiggle AddSquash(Transform parent, float depth) =>
        ToyParts.AddJiggle(parent, swell: new Vector3(0.6f, -1, 0.6f) * depth);

    /// <summary>Parts that move in physics steps need a body, so that they are drawn smoothly between two steps.</summary>
    private static Transform WithKinematicBody(this Transform part)
    {
        part.SceneObject.AddComponent<Rigidbody>().IsKinematic = true;
        return part;
    }

    private static BoxCollider AddBox(Transform part, Vector3 center, Vector3 size, int layer = Layers.Default)
    {
        part.SceneObject.Layer = layer;
        var box = part.SceneObject.AddComponent<BoxCollider>();
        box.Center = center;
        box.Size = size;
        return box;
    }

    private static SphereCollider AddSphere(Transform part, float radius, bool trigger)
    {
        var sphere = part.SceneObject.AddComponent<SphereCollider>();
        sphere.Radius = radius;
        sphere.IsTrigger = trigger;
        return sphere;
    }

    private static Transform AddFloorMark(Toy sign, Transform parent, Vector3 position)
    {
        var mark = sign.CreateMoving(parent, position);
        mark.GetComponent<MeshRenderer>()!.ShadowCasting = ShadowCastingMode.Off;
        mark.SceneObject.AddComponent<FloorMark>();
        return mark;
    }

    /// <summary>A band on the floor, whose mesh follows the block's path.</summary>
    private static MeshRenderer AddFloorBand(SceneObject owner, float height, params Material[] materials)
    {
        var root = AddChild("Line", owner.Transform, Vector3.Up * height).SceneObject;
        root.AddComponent<MeshFilter>();
        var renderer = root.AddComponent<MeshRenderer>();
        renderer.SharedMaterials = materials;
        renderer.ShadowCasting = ShadowCastingMode.Off;
        renderer.KeepsMoving = true;
        return renderer;
    }
}
