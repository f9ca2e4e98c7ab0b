using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Tweens;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Templates;

/// <summary>The figure in the hamster ball. Its parts are rigid. It looks along z and fits into a ball of radius 1.</summary>
internal static class Hamster
{
    /// <summary>By how many radians the swing of the legs advances for each unit that the ball rolls.</summary>
    private const float Pace = 3.2f;

    /// <summary>In degrees, how far the legs swing to either side.</summary>
    private const float Swing = 50;
    private const float HopHeight = 0.07f;

    /// <summary>In degrees, how far the head tilts to either side.</summary>
    private const float HeadTilt = 8;

    private static readonly Material Fur = TemplateMaterials.Make("Hamster", 0xE8922E);
    private static readonly Material Cream = TemplateMaterials.Make("Cream", 0xFFF3DC);
    private static readonly Material Pink = TemplateMaterials.Make("Pink", 0xF58FA0);

    private static readonly Vector3 BodyPosition = new(0, -0.3f, -0.14f);
    private static readonly Vector3 HeadPosition = new(0, 0.02f, 0.34f);

    /// <summary>Legs that are diagonally opposite swing together, as in a trot.</summary>
    private static readonly (Vector3 Hip, float Phase)[] legs =
        [(new(-0.27f, -0.5f, 0.2f), 1), (new(0.27f, -0.5f, 0.2f), -1), (new(-0.32f, -0.5f, -0.3f), -1), (new(0.32f, -0.5f, -0.3f), 1)];

    private static readonly Toy body = new Toy("Body")
        .Add(Fur, ToyShapes.Ball(0.5f, segments: 16), size: new Vector3(1.04f, 0.92f, 1.2f))
        .Add(Cream, ToyShapes.Bead, new Vector3(0, -0.1f, 0.12f), size: new Vector3(0.9f, 0.78f, 1.02f))
        .Add(Cream, ToyShapes.Bead, new Vector3(0, 0.08f, -0.6f), size: Vector3.One * 0.22f);

    private static readonly Toy head = new Toy("Head")
        .Add(Fur, ToyShapes.Ball(0.38f, segments: 16))
        .AddPair(Cream, ToyShapes.Bead, new Vector3(0.17f, -0.12f, 0.15f), size: Vector3.One * 0.44f)
        .AddPair(Fur, ToyShapes.Bead, new Vector3(0.27f, 0.34f, -0.08f), size: new Vector3(0.32f, 0.32f, 0.14f))
        .AddPair(Pink, ToyShapes.Bead, new Vector3(0.27f, 0.35f, -0.03f), size: new Vector3(0.2f, 0.2f, 0.1f))
        .AddPair(TemplateMaterials.Iron, ToyShapes.Bead, new Vector3(0.16f, 0.16f, 0.27f), size: Vector3.One * 0.15f)
        .Add(Pink, ToyShapes.Bead, new Vector3(0, 0.02f, 0.39f), size: Vector3.One * 0.13f);

    private static readonly Toy leg = new Toy("Leg")
        .Add(Fur, ToyShapes.Bead, new Vector3(0, -0.1f, 0), size: new Vector3(0.24f, 0.36f, 0.26f))
        .Add(Pink, ToyShapes.Bead, new Vector3(0, -0.28f, 0.05f), size: new Vector3(0.2f, 0.13f, 0.28f));

    private static readonly Toy hoops = new Toy("Hoops")
        .Add(TemplateMaterials.Make("Hoops", 0xFF3333), ToyShapes.Torus(0.96f, 0.055f));

    public static MeshRenderer AddHoops(Transform shell)
    {
        var renderer = hoops.CreateMoving(shell).GetComponent<MeshRenderer>()!;
        renderer.ShadowCasting = ShadowCastingMode.Off;
        return renderer;
    }

    /// <summary>
    /// Adds a hamster whose origin is the middle of the ball. <see cref="Run"/> relies on the order in which the limbs are added.
    /// </summary>
    public static RagdollController Add(Transform parent)
    {
        var figure = new SceneObject("Hamster", parent);
        var trunk = AddLimb(body, figure.Transform, BodyPosition, radius: 0.46f, mass: 1);
        var headLimb = AddLimb(head, figure.Transform, HeadPosition, radius: 0.36f, mass: 0.5f);
        Connect(headLimb, trunk, new Vector3(0, -0.15f, -0.2f), bend: 35);
        foreach (var (hip, _) in legs)
        {
            var legLimb = AddLimb(leg, figure.Transform, hip, radius: 0.15f, mass: 0.2f);
            Connect(legLimb, trunk, Vector3.Zero, bend: 80);
        }

        var ragdoll = figure.AddComponent<RagdollController>();
        ragdoll.animator = figure.AddComponent<Animator>();
        ragdoll.animator.Speed = 0;
        ragdoll.animator.States.Add(new AnimatorState("Run", Run));
        return ragdoll;
    }

    /// <summary>The animator plays as fast as the ball rolls, so its time is the distance that the hamster has run.</summary>
    private static void Run(Animator animator, float distance)
    {
        // Body, head and legs are the figure's children in this order.
        const int bodyIndex = 0, headIndex = 1, firstLeg = 2;
        var figure = animator.Transform;
        var effort = MathF.Min(animator.Speed / 2, 1);
        var stride = MathF.Sin(distance * Pace) * effort;
        var hop = Vector3.Up * (MathF.Abs(stride) * HopHeight);
        figure.GetChild(bodyIndex).LocalPosition = BodyPosition + hop;
        figure.GetChild(headIndex).LocalPosition = HeadPosition + hop / 2;
        figure.GetChild(headIndex).LocalRotation = Quaternion.AngleAxis(stride * HeadTilt, Vector3.Forward);
        for (var i = 0; i < legs.Length; i++)
            figure.GetChild(firstLeg + i).LocalRotation = Quaternion.AngleAxis(stride * legs[i].Phase * Swing, Vector3.Right);
    }

    /// <summary>A part of the body. Like shards, it lies on the ground but doesn't get in the way of marbles.</summary>
    private static Rigidbody AddLimb(Toy toy, Transform figure, Vector3 position, float radius, float mass)
    {
        var limb = toy.CreateMoving(figure, position).SceneObject;
        limb.Layer = Layers.Shards;
        limb.GetComponent<MeshRenderer>()!.ShadowCasting = ShadowCastingMode.Off;
        limb.AddComponent<SphereCollider>().Radius = radius;
        limb.AddComponent<ConstantForce>().Force = Vector3.Down * (BallTemplates.GravityForce * mass);
        var rigidbody = limb.AddComponent<Rigidbody>();
        rigidbody.Mass = mass;
        rigidbody.AngularDrag = 4;
        rigidbody.Interpolation = BodyInterpolation.None;
        return rigidbody;
    }

    /// <param name="bend">In degrees, how far the joint can bend.</param>
    private static void Connect(Rigidbody limb, Rigidbody trunk, Vector3 anchor, float bend)
    {
        var joint = limb.SceneObject.AddComponent<BallJoint>();
        joint.Connected = trunk;
        joint.Anchor = anchor;
        joint.Bend = bend;
    }
}
