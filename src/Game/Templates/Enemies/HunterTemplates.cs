/*
 * Assembles three enemies from blocks, physics parts, toy models and state machines. Register
 * hands the factory methods to TemplateRegistry. The saw blade and the cone start in MakeWalker,
 * which puts the GameEntity on the block itself, while the bowling ball gets its entity and its
 * state machine on a child. AddStateMachine gives each enemy a blackboard and a graph that is
 * switched off, and the factories then fill in the remaining fields and add the look.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Graphs;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Templates;

/// <summary>Templates of the enemies that react to marbles near them. Their origin is on the floor, and they look along z.</summary>
internal static class HunterTemplates
{
    /// <summary>
    /// Serves both as the height of the ball's centre and as the radius given to AddBallParts, so
    /// the ball rests on the floor. Changing only one of the two uses would sink it or let it
    /// float.
    /// </summary>
    private const float BowlingRadius = 0.62f;

    /// <summary>Before a saw blade dashes, up to this many arrows on the floor show its path.</summary>
    private const int DashArrows = 7;

    public static void Register()
    {
        TemplateRegistry.Register("Entities/BowlingBall", MakeBowlingBall);
        TemplateRegistry.Register("Entities/SawBlade", MakeSawBlade);
        TemplateRegistry.Register("Entities/ConeEnemy", MakeCone);
    }

    /// <summary>The ball is a child object, because its scale is its radius, while authors can change the scale of the block.</summary>
    private static SceneObject MakeBowlingBall()
    {
        var block = BlockTemplate.Make("BowlingBall");
        var ball = HunterToys.BowlingBall.CreateMoving(block.Transform, Vector3.Up * BowlingRadius).SceneObject;
        var entity = BallTemplates.AddBallParts(ball, BowlingRadius, addDriver: owner => owner.AddComponent<BallVelocityDriver>());

        // Slower than a marble, so that players can escape, but it pushes harder than one.
        entity.MaxSpeed = 9;
        // The component comes from AddBallParts, so this has to stay after that call. The same
        // holds for FallingSound below.
        ball.GetComponent<Ball>()!.collisionForceMultiplier = 0.9f;
        ball.GetComponent<Ball>()!.collisionMinForce = 6;

        var breakable = ball.AddComponent<BreakableBowlingBall>();
        breakable.entity = entity;
        breakable.brokenBallPrefab = SkinParts.Shards;
        breakable.contactSound = Sounds.Find("bowling-contact");
        breakable.dizzySound = Sounds.Find("ball-dizzy");

        var bowling = ball.AddComponent<BowlingBall>();
        bowling.fallingSound = ball.GetComponent<FallingSound>()!;
        // The centre is the block and not the ball: the block is the parent, so it stays in place
        // while the ball rolls away.
        bowling.center = block.Transform;
        bowling.fsmGraph = AddStateMachine<BowlingBallGraph>(ball, alertSound: "bowling-contact");
        block.BindFields("bowlingball", bowling);
        block.AddComponent<RendererFragment>();
        return block;
    }

    private static SceneObject MakeSawBlade()
    {
        var block = MakeWalker("SawBlade");
        var graph = AddStateMachine<SawBladeGraph>(block, alertSound: "saw-burst");
        graph.revSound = Sounds.Find("saw-blade");
        graph.dashSound = Sounds.Find("swoosh");
        // The same particle system goes to the graph here and to the look in AddLook, so it must
        // exist before AddLook is called.
        graph.sparks = MakeSparks(block.Transform);
        graph.Blackboard.Set("spin speed", 720f);

        var volume = new SceneObject("Edge", block.Transform).AddComponent<BoxCollider>();
        volume.IsTrigger = true;
        volume.Center = Vector3.Up * 0.6f;
        // The trigger covers heights from 0 to 1.2 and reaches 0.7 forwards and backwards. The
        // teeth of the drawn disc reach 0.92, so a ball can overlap their tips slightly without
        // touching the trigger.
        volume.Size = new Vector3(0.7f, 1.2f, 1.4f);

        var saw = block.AddComponent<SawBlade>();
        saw.graph = graph;
        saw.aboveEntityWorldTextPrefab = BallTemplates.TextAboveEnemy;
        SetDefaults(saw);
        AddLook(saw, graph.sparks);
        block.BindFields("sawblade", saw);
        block.AddComponent<RendererFragment>();
        return block;
    }

    /// <summary>
    /// The values are graded: speeds rise from 2 through 6 to 12, and the attack distance of 3 lies
    /// within the idle radius of 5, which lies within the agro radius of 8.
    /// </summary>
    private static void SetDefaults(SawBlade saw)
    {
        saw.IdleSpeed = 2;
        saw.AgroSpeed = 6;
        saw.IdleRadius = 5;
        saw.AgroRadius = 8;
        saw.RotateSpeed = 240;
        saw.AttackDistance = 3;
        saw.AttackSpeed = 12;
        saw.EdgeOffset = 0.5f;
        saw.MaxSlope = 1;
        saw.KillOnTouch = true;
        saw.Track = true;
    }

    private static void AddLook(SawBlade saw, ParticleSystem sparks)
    {
        var look = saw.SceneObject.AddComponent<SawBladeLook>();
        look.saw = saw;
        look.sparks = sparks;
        look.hum = saw.SceneObject.AddEffectSource(Sounds.Find("saw-hum"), volume: 0.35f, near: 2);
        look.hum.Loop = true;
        look.jolt = ToyParts.AddJiggle(saw.Transform, swell: new Vector3(0.2f, -0.15f, 0.1f), shift: Vector3.Up * 0.2f);
        look.body = HunterToys.SawBody.CreateMoving(look.jolt.Transform);
        // This fills a field of SawBlade itself, not of the look. The disc is a child of the body,
        // so it follows the jolt but can still turn on its own.
        saw.blade = HunterToys.SawDisc.CreateMoving(look.body, new Vector3(0, 0.6f, 0));
        // The arrows hang from the saw's own transform, so the jolt that swells the body doesn't
        // deform them.
        look.arrows = [.. Enumerable.Range(0, DashArrows).Select(_ => ToyParts.AddHiddenFloorSign(HunterToys.DashArrow, saw.Transform))];
    }

    private static ParticleSystem MakeSparks(Transform parent)
    {
        var sparks = ToyParts.AddIdleParticles("Sparks", parent, ParticleShape.Spark, Color.Rgb(0xFFCC33), Color.Rgb(0xFF7A10));
        sparks.Transform.LocalPosition = new Vector3(0, 0.05f, -0.55f);
        // The half turn points the sparks backwards and the pitch of -35 tilts them up. At speed 7
        // they rise with about 7 * sin 35° = 4, which the fall acceleration of 14 uses up after
        // 0.29 of their 0.35 seconds.
        sparks.Transform.LocalEulerAngles = new Vector3(-35, 180, 0);
        sparks.Rate = 90;
        sparks.Spread = 0.3f;
        sparks.Speed = 7;
        sparks.FallAcceleration = 14;
        sparks.Lifetime = 0.35f;
        sparks.StartSize = 0.26f;
        sparks.EndSize = 0.1f;
        sparks.Glow = 0.6f;
        return sparks;
    }

    private static SceneObject MakeCone()
    {
        var block = MakeWalker("ConeEnemy");
        var graph = AddStateMachine<ConeGraph>(block, alertSound: "slime-hop");
        block.AddComponent<Cone>().graph = graph;
        var solid = new SceneObject("Solid", block.Transform).AddComponent<SphereCollider>();
        solid.Center = Vector3.Up * BallTemplates.Radius;
        solid.Radius = 0.5f;

        var wobble = ToyParts.AddWobbleWhenHit(block, lean: 28);
        var look = block.AddComponent<ConeLook>();
        look.blackboard = graph.Blackboard;
        look.body = HunterToys.Cone.CreateMoving(wobble.Transform);
        look.eyes = HunterToys.ConeEyes.CreateMoving(look.body, new Vector3(0, 0.86f, 0.1f));
        // The shoes are children of the block and not of the wobble, so they stay on the floor
        // when a hit makes the body lean.
        look.feet = [HunterToys.Shoe.CreateMoving(block.Transform), HunterToys.Shoe.CreateMoving(block.Transform)];
        // Comes after the assignments, so that the pose is applied with the blackboard, body, eyes
        // and feet in place.
        look.Pose();
        block.AddComponent<ConeFragment>();
        block.AddComponent<RendererFragment>();
        return block;
    }

    /// <summary>Callers add colliders to child objects: zones and bumpers treat a GameEntity with its own collider as a ball.</summary>
    private static SceneObject MakeWalker(string id)
    {
        var block = BlockTemplate.Make(id);
        block.AddComponent<Rigidbody>().IsKinematic = true;
        block.AddComponent<GameEntity>();
        return block;
    }

    private static T AddStateMachine<T>(SceneObject owner, string alertSound) where T : EnemyGraph, new()
    {
        owner.AddComponent<Blackboard>().Set("world text", BallTemplates.TextAboveEnemy);
        var graph = owner.AddComponent<T>();
        graph.alertSound = Sounds.Find(alertSound);
        // The graph doesn't run until other code enables it, which leaves callers time to set its
        // sounds, sparks and blackboard values.
        graph.Enabled = false;
        return graph;
    }
}
