using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Objects;
using static Rollendra.Game.Templates.TemplateMaterials;
using static Rollendra.Game.Templates.ToyShapes;

namespace Rollendra.Game.Templates;

/// <summary>Template of the catapult, a clockwork toy with wind-up keys. The origin is below the cup; marbles are thrown along z.</summary>
internal static class CatapultTemplate
{
    private const string Trail = "Parts/Catapult Trail";

    /// <summary>The axle of the arm. The arm is short, because marbles land harder if they are lifted higher before the throw.</summary>
    private static readonly Vector3 pivot = new(0, 0.14f, 0.74f);

    /// <summary>Centre of a marble that lies in the cup.</summary>
    private static readonly Vector3 marbleInCup = new(0, 0.46f, 0);
    private static readonly Vector3 alongX = new(0, 0, 90);

    private static readonly Mesh floorPlate = Lathe(32, new(1.45f, -0.02f), new(1.36f, 0.018f), new(1.3f, 0.02f), new(0, 0.02f));
    private static readonly Mesh cupCollider =
        Lathe(16, new(0.62f, 0.01f - marbleInCup.y), new(0.3f, 0.05f - marbleInCup.y), new(0, 0.05f - marbleInCup.y));

    private static readonly Toy frameModel = MakeFrame();
    private static readonly Toy armModel = MakeArm();
    private static readonly Toy keysModel = new Toy("Keys")
        .AddPair(Steel, Cylinder(0.07f, 0.4f, bevel: 0.02f, segments: 8), Vector3.Right * 1.32f, alongX)
        .AddPair(Accent, Torus(0.15f, 0.065f, segments: 14), new Vector3(1.52f, 0, 0.19f))
        .AddPair(Accent, Torus(0.15f, 0.065f, segments: 14), new Vector3(1.52f, 0, -0.19f));

    public static void Register()
    {
        TemplateRegistry.Register("Static/Catapult", Make);
        TemplateRegistry.Register(Trail, MakeTrail);
    }

    private static SceneObject Make()
    {
        var block = BlockTemplate.Make("Catapult");
        var catapult = block.AddComponent<Catapult>();

        // Throw low, so that marbles don't get dizzy when they land on a floor at the catapult's height. The angle is measured from the
        // vertical.
        catapult.Force = 17;
        catapult.Angle = 68;

        // Up to four marbles can arrive at the same time. So reload quickly, and let them wait in the cup for up to 10 seconds.
        catapult.SettleTime = 10;
        catapult.ReloadWait = 0.2f;
        catapult.ReloadTime = 0.5f;
        catapult.swoosh = Sounds.Find("swoosh");
        catapult.springload = Sounds.Find("spring-load");
        catapult.trailPrefab = Trail;
        catapult.playerrb = MakePreviewBall(block);
        catapult.floor = MakeFloor(block);

        var look = block.AddComponent<CatapultLook>();
        look.catapult = catapult;
        look.windUpKeys = keysModel.CreateMoving(block.Transform, pivot.SetY(0.52f));
        look.stars = ToyParts.AddStars(block.Transform);
        AddArm(catapult, look);
        AddFrame(block);
        block.BindFields("catapult", catapult);
        block.AddComponent<RendererFragment>();
        return block.WithArrow(Vector3.Forward * 2);
    }

    private static MeshFilter MakeFloor(SceneObject owner)
    {
        var floor = new SceneObject("Floor", owner.Transform) { Layer = Layers.Ground };
        floor.AddComponent<MeshRenderer>().SharedMaterial = Medium;
        floor.AddComponent<MeshCollider>();
        var filter = floor.AddComponent<MeshFilter>();
        filter.SharedMesh = floorPlate;
        return filter;
    }

    private static void AddArm(Catapult catapult, CatapultLook look)
    {
        var arm = new SceneObject("Arm", catapult.Transform);
        arm.Transform.LocalPosition = pivot;
        arm.AddComponent<Rigidbody>().IsKinematic = true;
        catapult.handle = arm.Transform;
        look.armWobble = ToyParts.AddJiggle(arm.Transform, swell: new Vector3(0.1f, -0.1f, 0.05f), lean: -12);
        armModel.CreateMoving(look.armWobble.Transform, -pivot);

        var cup = new SceneObject("Cup", arm.Transform);
        cup.Transform.LocalPosition = marbleInCup - pivot;
        cup.AddComponent<MeshCollider>().Mesh = cupCollider;
        var volume = cup.AddComponent<BoxCollider>();
        volume.IsTrigger = true;
        volume.Center = new Vector3(0, -0.1f, 0.1f);
        volume.Size = new Vector3(1.8f, 0.6f, 0.7f);
        catapult.cup = cup.Transform;
    }

    /// <summary>Adds the frame that holds the arm. Its wall stops marbles that arrive while the arm is up.</summary>
    private static void AddFrame(SceneObject owner)
    {
        var root = frameModel.CreateStatic(owner.Transform).SceneObject;
        root.Layer = Layers.Ground;
        AddSolid(new Vector3(0, 0.21f, 1.2f), new Vector3(2.4f, 0.42f, 0.24f));
        AddSolid(new Vector3(1.1f, 0.42f, 0.9f), new Vector3(0.3f, 0.84f, 0.9f));
        AddSolid(new Vector3(-1.1f, 0.42f, 0.9f), new Vector3(0.3f, 0.84f, 0.9f));

        void AddSolid(Vector3 center, Vector3 size)
        {
            var solid = root.AddComponent<BoxCollider>();
            solid.Center = center;
            solid.Size = size;
        }
    }

    /// <summary>Makes the inactive body whose gravity and drag the level editor uses to preview the throw.</summary>
    private static Rigidbody MakePreviewBall(SceneObject owner)
    {
        var root = new SceneObject("Preview Ball", owner.Transform) { Active = false };
        root.AddComponent<ConstantForce>().Force = Vector3.Down * BallTemplates.GravityForce;
        return root.AddComponent<Rigidbody>();
    }

    private static Toy MakeFrame()
    {
        var spring = ToyParts.Coil(radius: 0.2f, length: 0.56f, turns: 4, wireRadius: 0.05f);
        var toy = new Toy("Frame")
            .AddPair(TemplateMaterials.Light, Box(0.3f, 0.9f, 0.9f, bevel: 0.14f), new Vector3(1.1f, 0.39f, 0.9f))
            .Add(TemplateMaterials.Light, Box(2.2f, 0.56f, 0.24f), new Vector3(0, 0.14f, 1.2f))
            .AddPair(Steel, spring, pivot + new Vector3(0.66f, 0.1f, 0), alongX);

        // Two white arrowheads on the floor point towards the cup.
        foreach (var z in (float[])[-0.92f, -1.16f])
            toy.AddPair(White, Box(0.46f, 0.02f, 0.11f, bevel: 0.009f), new Vector3(0.17f, 0.025f, z), new Vector3(0, 32, 0));
        return toy;
    }

    /// <summary>Makes the moving part: the cup, and the axle to which it is fixed.</summary>
    private static Toy MakeArm()
    {
        // The rim of the cup rises from 0.05 at the back to 0.29 at the front (+z).
        const int steps = 24, degreesPerStep = 15;
        var rim = Enumerable.Range(0, steps + 1)
            .Select(i => Quaternion.AngleAxis(i * degreesPerStep, Vector3.Up) * Vector3.Forward)
            .Select(direction => direction * 0.58f + Vector3.Up * (0.05f + 0.12f * (direction.z + 1)));
        var cupFloor = Cylinder(0.58f, 0.05f, bevel: 0.02f, segments: 24);
        var dotInCup = Sector(0, 0.24f);
        var axle = Cylinder(0.2f, 0.72f, bevel: 0.06f, segments: 14);
        return new Toy("Spoon")
            .Add(Accent, Wire([.. rim], 0.1f, Vector3.Up))
            .Add(White, cupFloor, Vector3.Up * 0.03f)
            .Add(Accent, dotInCup, Vector3.Up * 0.06f)
            .Add(Accent, axle, pivot + Vector3.Up * 0.04f, alongX);
    }

    private static SceneObject MakeTrail()
    {
        var root = new SceneObject("Catapult Trail");
        var trail = root.AddComponent<TrailRenderer>();
        trail.StartWidth = 0.75f;
        trail.EndWidth = 0.1f;
        trail.Time = 0.3f;
        trail.ShadowCasting = ShadowCastingMode.Off;
        root.AddComponent<CatapultTrail>();
        return root;
    }
}
