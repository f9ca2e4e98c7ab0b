using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Templates;

/// <summary>Templates of the machines, the slime and the vacuum.</summary>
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

    /// <summary>A blade that moves along a slot in the floor. The origin is at floor level.</summary>
    private static SceneObject MakeKnife(string id)
    {
        var block = BlockTemplate.Make(id);
        var knife = block.AddComponent<Knife>();
        knife.path = new BezierCurve([new BezierPoint(new Vector3(-2, 0, 0)), new BezierPoint(new Vector3(2, 0, 0))]);
        knife.blade = MachineToys.KnifeBlade.CreateMoving(block.Transform).WithKinematicBody();
        knife.sinkingBlade = MachineToys.SinkingKnifeBlade;
        knife.blade.SceneObject.AddComponent<TriggerCallback>();
        AddBox(knife.blade, center: new(0, 0.55f, 0), size: new(0.2f, 1.1f, 1.2f)).IsTrigger = true;
        knife.stripes = AddFloorBand(block, FloorMark.Lift, TemplateMaterials.Hazard, TemplateMaterials.White).GetComponent<MeshFilter>()!;
        // Both kinds of stripes have the same material, so that the slot looks plain.
        var dark = new Material(Material.Unlit, "Slot") { Color = Color.Rgb(0x1A1620) };
        knife.slot = AddFloorBand(block, FloorMark.Lift + 0.01f, dark, dark);
        knife.sparks = MachineEffects.AddSparks(block.Transform, speed: 4.5f);
        var fragment = block.AddComponent<KnifeFragment>();
        fragment.knife = knife;
        block.AddComponent<KnifeRenderFragment>().knifeFragment = fragment;
        return block;
    }

    /// <summary>A saw that cuts a piece out of the block below it. It has no colliders.</summary>
    private static SceneObject MakeSaw(string id)
    {
        var block = BlockTemplate.Make(id);
        var saw = block.AddComponent<Saw>();
        saw.dashes = AddFloorBand(block, FloorMark.Lift, TemplateMaterials.Hazard, TemplateMaterials.White).GetComponent<MeshFilter>()!;
        saw.dust = MachineEffects.AddDust(block.Transform, radius: 1);

        var bladeRoot = AddChild("Blade", block.Transform).WithKinematicBody();
        var blade = bladeRoot.SceneObject.AddComponent<SawAnimation>();
        saw.blade = blade;

        // The disc and the body of the saw move up and down together while it cuts.
        blade.sawBlade = AddChild("Bobbing", blade.Transform);
        var axle = new Vector3(0, 0.95f, 0);
        blade.disc = MachineToys.SawDisc.CreateMoving(blade.sawBlade, axle);
        MachineToys.SawBody.CreateMoving(blade.sawBlade, axle);
        blade.sawIns = Sounds.Find("saw-burst");
        blade.chips = MachineEffects.AddBits(blade.Transform, ParticleShape.Flake, Color.Rgb(0xD9A05B), size: 0.09f, speed: 7);
        var upAndBackwards = new Vector3(-130, 0, 0);
        blade.chips.Transform.LocalEulerAngles = upAndBackwards;
        blade.cutTrail = AddCutTrail(blade.Transform, ground: block.Transform);
        block.BindFields("saw", saw);
        return block;
    }

    /// <summary>Adds the dark line that the saw leaves where it has cut.</summary>
    private static TrailRenderer AddCutTrail(Transform blade, Transform ground)
    {
        var trail = AddChild("Kerf", blade).SceneObject.AddComponent<TrailRenderer>();
        trail.Ground = ground;
        trail.Lift = FloorMark.Lift + 0.01f;
        trail.Time = float.PositiveInfinity;
        trail.StartWidth = trail.EndWidth = 0.2f;
        trail.StartColor = trail.EndColor = TemplateMaterials.Iron.Color;
        trail.Enabled = false;
        return trail;
    }

    /// <summary>A spiked head that swings from +z over the axle to the floor at -z. Place the axle half a unit above the floor.</summary>
    private static SceneObject MakeMace(string id)
    {
        var block = BlockTemplate.Make(id);
        var mace = block.AddComponent<MaceEnemy>();
        var stand = MachineToys.MaceStand.CreateStatic(block.Transform).Transform;
        AddBox(stand, center: new(0, -0.2f, 0), size: new(1.05f, 1.2f, 0.85f), Layers.IgnoreRaycast);

        // The hub, the arm and the head rotate together. The arm and the head have no friction, so that they don't drag marbles along.
        mace.swing = MachineToys.MaceHub.CreateMoving(block.Transform).WithKinematicBody();
        mace.arm = MachineToys.MaceArm.CreateMoving(mace.swing);
        AddBox(mace.arm, center: new(0, 0, 0.5f), size: new(0.3f, 0.3f, 1), Layers.IgnoreRaycast).Surface = Surface.Ice();
        AddHead(mace);

        // Always visible, so that players know where the head will hit.
        mace.dent = AddFloorMark(MachineToys.Dent, block.Transform, Vector3.Zero);
        mace.warning = MachineToys.DentWarning.CreateMoving(mace.dent, Vector3.Up * 0.01f);
        mace.warning.GetComponent<MeshRenderer>()!.ShadowCasting = ShadowCastingMode.Off;

        // Invisible at first. Before each hit, MaceEnemy scales the warning up in x and z.
        mace.warning.LocalScale = new Vector3(0, 1, 0);
        mace.particles = MachineEffects.AddSparks(block.Transform, speed: 9);
        mace.particles.Spread = 0.7f;
        mace.dust = MachineEffects.AddDust(block.Transform, radius: 0.8f);
        mace.hitAudioClip = Sounds.Find("mace-slam");
        block.BindFields("mace", mace);
        block.AddComponent<RendererFragment>();
        return block;
    }

    private static void AddHead(MaceEnemy mace)
    {
        mace.head = AddChild("Head", mace.swing);
        mace.recoil = AddSquash(mace.head, amount: 0.25f);
        mace.spikes = MachineToys.MaceHead.CreateMoving(mace.recoil.Transform);
        mace.headCollider = AddSphere(mace.head, MachineToys.HeadRadius, trigger: false);
        mace.headCollider.Surface = Surface.Ice();
        var breaker = mace.head.SceneObject.AddComponent<BreakBallOnContact>();
        breaker.trigger = AddSphere(mace.head, MachineToys.HeadRadius * 1.1f, trigger: true);
        breaker.trigger.Enabled = false;
        mace.breakBallOnContact = [breaker];
    }

    /// <summary>A boxing glove that punches towards -z. The origin is at floor level.</summary>
    private static SceneObject MakePunch(string id)
    {
        var block = BlockTemplate.Make(id);
        var punch = block.AddComponent<Punch>();
        punch.punchTime = 0.15f;
        punch.retractTime = 0.6f;
        punch.interval = 1.2f;
        AddBox(MachineToys.GlovePost.CreateStatic(block.Transform).Transform, center: new(0, 0.55f, 0.55f), size: new(1.5f, 1.8f, 1.2f));
        punch.enclosure = AddStretch(block.Transform, amount: 0.14f);
        MachineToys.GloveBox.CreateMoving(punch.enclosure.Transform);

        // An invisible box pushes the marbles, and the visible glove moves inside it. The box has no friction, because a punch would
        // otherwise drive a spinning marble into the floor.
        var restingPosition = new Vector3(0, 0.66f, 0);
        punch.glove = AddChild("Glove", block.Transform, restingPosition).WithKinematicBody();
        punch.glove.SceneObject.AddComponent<CollisionCallback>();
        AddBox(punch.glove, center: new(0, 0, -0.1f), size: new(1.2f, 1.2f, 2)).Surface = Surface.Ice();
        punch.visibleGlove = MachineToys.Glove.CreateMoving(punch.glove);

        // An invisible collider around the spring keeps marbles from getting behind the glove.
        punch.sleeve = AddChild("Sleeve", block.Transform, restingPosition);
        AddBox(punch.sleeve, center: new(0, 0, 0.3f), size: new(1.2f, 1.2f, 1.7f)).Surface = Surface.Ice();
        punch.spring = MachineToys.Spring.CreateMoving(block.Transform, restingPosition + Vector3.Forward * 0.5f);
        punch.spring.LocalScale = new Vector3(1, 1, 0.5f);
        punch.stars = ToyParts.AddStars(block.Transform);

        foreach (var distance in (float[])[1.9f, 2.6f, 3.3f])
            AddFloorMark(MachineToys.Chevron, block.Transform, new(0, FloorMark.Lift, -distance));
        block.AddComponent<PunchFragment>();
        block.AddComponent<RendererFragment>();
        return block;
    }

    /// <summary>Releases boulders, which roll along its z axis. Place it one unit above the floor, on which its posts stand.</summary>
    private static SceneObject MakeEmitter(string id)
    {
        var block = BlockTemplate.Make(id).WithArrow(Vector3.Forward * 2.5f);
        var emitter = block.AddComponent<Emitter>();

        // On a level floor, boulders stop after some seconds. If more than two existed at a time, they would pile up back to the gate.
        emitter.lifespan = 4;
        emitter.interval = 2;
        var gate = MachineToys.Gate.CreateStatic(block.Transform).Transform;
        foreach (var side in (float[])[-1, 1])
            AddBox(gate, center: new(side * MachineToys.GateHalfWidth, -0.2f, 0), size: new(0.3f, 1.6f, 0.3f));

        // The hopper is attached to its spout, and is stretched upwards from there when it releases a boulder.
        var spout = AddChild("Spout", block.Transform, Vector3.Up * 0.85f);
        emitter.hopper = AddStretch(spout, amount: 0.22f);
        MachineToys.Hopper.CreateMoving(emitter.hopper.Transform);
        emitter.nextBoulder = MachineToys.Boulder.CreateMoving(block.Transform);
        emitter.puff = MachineEffects.AddCloud(block.Transform);

        var fragment = block.AddComponent<EmitterFragment>();
        fragment.emitter = emitter;

        // The emitter releases copies of this boulder unless the author chooses another object.
        var boulder = MakeBoulder(block.Transform);
        emitter.toEmit = boulder;
        fragment.fallback = boulder;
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

    /// <summary>A slime that hops around and spawns stains. Marbles can roll through both, but become slower.</summary>
    private static SceneObject MakeSlime(string id)
    {
        var block = BlockTemplate.Make(id);
        block.Transform.WithKinematicBody();
        AddSphere(block.Transform, 0.7f, trigger: true).Center = Vector3.Up * 0.4f;
        block.AddComponent<SlimeEffectOnTouch>();

        var slime = block.AddComponent<SlimeAi>();
        slime.Duration = 0.6f;
        slime.rotationSpeed = 120;

        // The stains that it leaves.
        slime.Range = 0.8f;
        slime.SpawnTime = 0.8f;
        slime.SpawnSizeMin = 0.5f;
        slime.SpawnSizeMax = 1;
        slime.SpawnMoveTime = 4;
        slime.SpawnDissapearTime = 2;
        slime.SlimeAnimationPrefab = Stain;

        slime.slimeSound = Sounds.Find("slime-hop");
        slime.body = AddChild("Body", block.Transform);
        slime.recoil = AddSquash(slime.body, amount: 0.45f);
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

    /// <summary>A vacuum that rises from a hatch in the floor and swallows marbles. The origin is at floor level.</summary>
    private static SceneObject MakeVacuum(string id)
    {
        var block = BlockTemplate.Make(id);
        var vacuum = block.AddComponent<VacuumEnemy>();

        // It notices marbles and pulls them in from the same distance.
        const float range = 5;
        vacuum.sphereCollider = AddSphere(block.Transform, range, trigger: true);
        vacuum.forceZone = AddSphere(AddChild("Pull", block.Transform), range, trigger: true).SceneObject.AddComponent<ForcePoint>();
        vacuum.forceZone.Range = range;
        vacuum.forceZone.Force = 60;
        vacuum.vacuumSound = Sounds.Find("vacuum");
        vacuum.windParticles = MachineEffects.AddSuction(block.Transform);
        vacuum.windParticles.Transform.LocalPosition = Vector3.Up * 0.9f;
        AddFloorMark(CreatureToys.Hatch, block.Transform, Vector3.Up * FloorMark.Lift);

        var machine = AddChild("Machine", block.Transform).WithKinematicBody();
        vacuum.VacuumGeometry = machine;
        vacuum.face = AddChild("Face", machine);
        vacuum.face.LocalEulerAngles = Vector3.Up * 135;
        vacuum.mouth = AddMouth(machine, vacuum.face);
        block.BindFields("vacuum", vacuum);
        return block;
    }

    /// <summary>Adds the trigger that swallows marbles, and the visible vacuum.</summary>
    private static VacuumSuck AddMouth(Transform machine, Transform face)
    {
        var opening = AddSphere(AddChild("Mouth", machine, Vector3.Up * 0.5f), 0.8f, trigger: true);
        var mouth = opening.SceneObject.AddComponent<VacuumSuck>();

        // A swallowed marble moves through these points, from above the mouth down the throat. The visible hose is stretched meanwhile.
        float[] pathHeights = [1.9f, 1, 0.2f];
        mouth.path = [.. pathHeights.Select(height => AddChild("Throat", machine, Vector3.Up * height))];
        mouth.hoseStretch = AddStretch(face, amount: 0.3f);
        CreatureToys.Vacuum.CreateMoving(mouth.hoseStretch.Transform);
        mouth.burp = MachineEffects.AddDust(mouth.path[0], radius: 0.3f);
        return mouth;
    }

    private static Transform AddChild(string name, Transform parent, Vector3 position = default)
    {
        var child = new SceneObject(name, parent).Transform;
        child.LocalPosition = position;
        return child;
    }

    /// <summary>Adds a parent for parts that are squashed for a moment each time <see cref="Jiggle.Play"/> is called.</summary>
    /// <param name="amount">Fraction of the height that is lost at first.</param>
    private static Jiggle AddSquash(Transform parent, float amount) =>
        ToyParts.AddJiggle(parent, swell: new Vector3(0.6f, -1, 0.6f) * amount);

    /// <summary>The opposite of <see cref="AddSquash"/>: the parts become taller and thinner for a moment.</summary>
    private static Jiggle AddStretch(Transform parent, float amount) => AddSquash(parent, -amount);

    /// <summary>Adds a kinematic rigidbody, so that the movement is interpolated between physics steps.</summary>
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

    /// <summary>Adds a band on the floor. Its mesh is made later, along the path that the author draws.</summary>
    /// <param name="materials">The two materials of the band's stripes.</param>
    private static MeshRenderer AddFloorBand(SceneObject owner, float height, params Material[] materials)
    {
        var root = AddChild("Line", owner.Transform, Vector3.Up * height).SceneObject;
        root.AddComponent<MeshFilter>();
        var renderer = root.AddComponent<MeshRenderer>();
        renderer.SharedMaterials = materials;
        renderer.ShadowCasting = ShadowCastingMode.Off;

        // Don't merge the band with the level's static geometry, since it changes: a knife's slot glows, and a saw's band disappears.
        renderer.KeepsMoving = true;
        return renderer;
    }
}
