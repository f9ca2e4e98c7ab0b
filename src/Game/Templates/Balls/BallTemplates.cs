using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Ui;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Templates;

/// <summary>Templates of the players' marble and of the status effects that it can get, such as dizziness.</summary>
internal static class BallTemplates
{
    public const string Ball = "Entities/Actor/Ball";

    private const string Effects = "Entities/Actor/Effects/";
    private const string Stain = "Entities/Actor/Stain";
    private const string Confused = "Entities/Actor/Confused";

    /// <summary>A text that pops up above an enemy, such as "!" when it notices a player.</summary>
    public const string TextAboveEnemy = "Entities/Actor/Above Text";

    public const float Radius = 0.41f;

    /// <summary>Downward force per unit of mass.</summary>
    public const float GravityForce = 50;

    /// <summary>Dizzy and slimy balls have their speed and torque multiplied by this.</summary>
    private const float SlowDown = 0.5f;

    public static void Register()
    {
        TemplateRegistry.Register(Ball, MakeBall);
        TemplateRegistry.Register(Effects + "Dizzy", MakeDizzy);
        TemplateRegistry.Register(Effects + "slime", MakeSlime);
        TemplateRegistry.Register(Stain, MakeStain);
        TemplateRegistry.Register(Confused, MakeConfused);
        TemplateRegistry.Register(TextAboveEnemy, MakeTextAboveEnemy);
        SkinTemplates.Register();
    }

    private static SceneObject MakeBall()
    {
        var ball = new SceneObject("Ball") { Tag = Tags.Actor };
        var entity = AddBallParts(ball, Radius, AddDriver);
        ball.AddComponent<RestartLastCheckpoint>().entity = entity;
        ball.AddComponent<CollisionCallback>();
        var struggle = ball.AddComponent<CheckIfBallIsStruggling>();
        struggle.ball = ball.GetComponent<Ball>()!;
        struggle.confusedAnimation = Confused;
        var dust = ball.AddComponent<BallDust>();
        dust.trailPrefab = SkinParts.DustTrail;
        dust.landingPrefab = SkinParts.LandingRing;
        return ball;
    }

    /// <summary>Adds the components that all balls share, whether a player or the computer controls them.</summary>
    /// <param name="addDriver">Adds the component that moves the ball.</param>
    public static GameEntity AddBallParts(SceneObject ball, float radius, Action<SceneObject> addDriver)
    {
        ball.Transform.LocalScale = Vector3.One * radius;

        var sphere = ball.AddComponent<SphereCollider>();
        sphere.Radius = 1;
        sphere.Surface = Surface.Marble();
        ball.AddComponent<Rigidbody>().MaxAngularVelocity = float.PositiveInfinity;
        ball.AddComponent<ConstantForce>().Force = Vector3.Down * GravityForce;

        // Adds no force of its own, but turns the constant force in gravity zones.
        ball.AddComponent<Gravity>();

        // With arcade handling, Speed is the acceleration of the ball.
        var entity = ball.AddComponent<GameEntity>();
        entity.Speed = 26.5f;
        entity.MaxSpeed = 12;
        entity.Torque = 150;
        entity.effects = [Effects + "Dizzy", Effects + "slime"];

        addDriver(ball);
        ball.AddComponent<Ball>();

        // Low enough for a sound when the ball rolls down a step or bumps into a rim.
        ball.AddComponent<BreakableBall>().minImpact = 4;

        ball.AddComponent<TerminalVelocity>();
        AddSounds(ball);
        return entity;
    }

    private static void AddDriver(SceneObject ball)
    {
        var driver = ball.AddComponent<PlayerBallDriver>();
        driver.velocityDriver = ball.AddComponent<BallVelocityDriver>();
        driver.torqueDriver = ball.AddComponent<BallTorqueDriver>();
        driver.torqueDriver.ballVelocityDriver = driver.velocityDriver;
        driver.torqueDriver.Enabled = false;
    }

    private static void AddSounds(SceneObject ball)
    {
        var wind = ball.AddComponent<AudioSource>();
        wind.Clip = Sounds.Find("ball-wind");
        wind.Volume = 0;
        ball.AddComponent<FallingSound>().audioSource = wind;
        ball.AddComponent<RollingSound>().audioClip = Sounds.Find("ball-rolling");
    }

    private static SceneObject MakeDizzy()
    {
        var root = new SceneObject("Dizzy");
        var dizzy = root.AddComponent<DizzyEffect>();
        dizzy.id = "Dizzy";
        dizzy.duration = 2;
        dizzy.buffMultiplier = SlowDown;
        dizzy.RingA = AddRing(root, eulerAngles: new Vector3(14, 0, 8), 0xFFC445);
        dizzy.RingB = AddRing(root, eulerAngles: new Vector3(-12, 60, -10), 0xF6F6F4);
        return root;
    }

    private static MeshRenderer AddRing(SceneObject owner, Vector3 eulerAngles, uint color)
    {
        var material = new Material(Material.Unlit, "Ring") { Color = Color.Rgb(color) };
        var ring = CreateFadingPart("Ring", owner, EffectMeshes.BeadRing, material);
        ring.Transform.LocalPosition = new Vector3(0, Radius * 0.7f, 0);
        ring.Transform.LocalEulerAngles = eulerAngles;
        ring.Transform.LocalScale = Vector3.One * (Radius * 1.5f);
        return ring;
    }

    private static SceneObject MakeSlime()
    {
        var root = new SceneObject("slime");
        var slime = root.AddComponent<SlimeEffect>();
        slime.id = "slime";
        slime.duration = 4;
        slime.buffMultiplier = SlowDown;
        slime.stainPrefab = Stain;
        slime.slimeTouch = Sounds.Find("slime-touch");
        return root;
    }

    /// <summary>Makes the marker over a confused ball: three short bars on a world-space canvas.</summary>
    private static SceneObject MakeConfused()
    {
        var canvas = Canvas.Create("Confused");
        canvas.Mode = CanvasMode.World;
        canvas.Transform.LocalScale = Vector3.One * 0.006f;
        ((RectTransform)canvas.Transform).SizeDelta = new Vector2(160, 160);
        var marker = canvas.SceneObject.AddComponent<ConfusedAnimation>();
        marker.group = canvas.SceneObject.AddComponent<CanvasGroup>();
        marker.lineA = AddBar(canvas, -36);
        marker.lineB = AddBar(canvas, 0);
        marker.lineC = AddBar(canvas, 36);
        return canvas.SceneObject;
    }

    private static RectTransform AddBar(Canvas canvas, float x)
    {
        var bar = canvas.Add(Widgets.Box(Color.White, Shape.Pill).Stroked(Color.Rgb(0x24304A), 5));
        var rect = (RectTransform)bar.Transform;
        rect.SizeDelta = new Vector2(22, 60);
        rect.AnchoredPosition = new Vector2(x, 0);
        return rect;
    }

    private static SceneObject MakeTextAboveEnemy()
    {
        var root = new SceneObject("Above Text");
        var text = new SceneObject("Text", root.Transform).AddComponent<WorldText>();
        text.Text = "!";
        text.Size = new Vector2(3, 0.6f);
        text.FontSize = 4;
        text.OutlineColor = Color.Rgb(0x24304A);
        text.OutlineWidth = 0.22f;
        root.AddComponent<AboveEntityWorldText>().text = text;
        return root;
    }

    private static SceneObject MakeStain() => CreateFadingPart("Stain", null, EffectMeshes.Stain, TemplateMaterials.Slime).SceneObject;

    /// <summary>Creates an object that shows the mesh. It can fade and casts no shadow.</summary>
    private static MeshRenderer CreateFadingPart(string name, SceneObject? owner, Mesh mesh, Material material)
    {
        material.SetupMaterialWithBlendMode(MaterialExtensions.Mode.Fade);
        return ToyParts.CreatePart(name, owner?.Transform, mesh, material).WithoutShadow();
    }
}
