using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Tweens;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Templates;

/// <summary>The hamster in the hamster ball, made of rigid parts. It faces +z and fits into a ball of radius 1.</summary>
internal static class Hamster
{
    /// <summary>Phase of the leg movement in radians per unit that the ball rolls.</summary>
    private const float PhasePerUnit = 3.2f;

    /// <summary>Largest angle of the legs to the front and back, in degrees.</summary>
    private const float LegSwing = 50;
    private const float HopHeight = 0.07f;

    /// <summary>Largest angle of the head to either side, in degrees.</summary>
    private const float HeadTilt = 8;

    private static readonly Material Fur = TemplateMaterials.Make("Hamster", 0xE8922E);
    private static readonly Material Cream = TemplateMaterials.Make("Cream", 0xFFF3DC);
    private static readonly Material Pink = TemplateMaterials.Make("Pink", 0xF58FA0);

    private static readonly Vector3 BodyPosition = new(0, -0.3f, -0.14f);
    private static readonly Vector3 HeadPosition = new(0, 0.02f, 0.34f);

    /// <summary>Diagonally opposite legs move together, as in a trot, so they have the same direction (1 or -1).</summary>
    private static readonly (Vector3 Hip, float Direction)[] legs =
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

    /// <summary>Adds a hamster whose origin is the centre of the ball. <see cref="Run"/> relies on the order of the body parts.</summary>
    public static RagdollController Add(Transform parent)
    {
        var figure = new SceneObject("Hamster", parent);
        var torso = AddBodyPart(body, figure.Transform, BodyPosition, radius: 0.46f, mass: 1);
        var headBody = AddBodyPart(head, figure.Transform, HeadPosition, radius: 0.36f, mass: 0.5f);
        Connect(headBody, torso, new Vector3(0, -0.15f, -0.2f), maxAngle: 35);
        foreach (var (hip, _) in legs)
        {
            var legBody = AddBodyPart(leg, figure.Transform, hip, radius: 0.15f, mass: 0.2f);
            Connect(legBody, torso, Vector3.Zero, maxAngle: 80);
        }

        var ragdoll = figure.AddComponent<RagdollController>();
        ragdoll.animator = figure.AddComponent<Animator>();
        ragdoll.animator.Speed = 0;
        ragdoll.animator.States.Add(new AnimatorState("Run", Run));
        return ragdoll;
    }

    /// <summary>Poses the running hamster.</summary>
    /// <param name="distance">How far the ball has rolled. This is the animator's time, because it runs at the ball's speed.</param>
    private static void Run(Animator animator, float distance)
    {
        // Body, head and legs are the figure's children in this order.
        const int bodyIndex = 0, headIndex = 1, firstLeg = 2;
        const float fullStrideSpeed = 2;
        var figure = animator.Transform;
        var strideSize = MathF.Min(animator.Speed / fullStrideSpeed, 1);
        var stride = MathF.Sin(distance * PhasePerUnit) * strideSize;
        var hop = Vector3.Up * (MathF.Abs(stride) * HopHeight);
        figure.GetChild(bodyIndex).LocalPosition = BodyPosition + hop;
        figure.GetChild(headIndex).LocalPosition = HeadPosition + hop / 2;
        figure.GetChild(headIndex).LocalRotation = Quaternion.AngleAxis(stride * HeadTilt, Vector3.Forward);
        for (var i = 0; i < legs.Length; i++)
            figure.GetChild(firstLeg + i).LocalRotation = Quaternion.AngleAxis(stride * legs[i].Direction * LegSwing, Vector3.Right);
    }

    /// <summary>Adds a body part with a rigidbody. On the layer of the shards, it collides with the ground but not with marbles.</summary>
    private static Rigidbody AddBodyPart(Toy toy, Transform figure, Vector3 position, float radius, float mass)
    {
        var part = toy.CreateMoving(figure, position).SceneObject;
        part.Layer = Layers.Shards;
        part.GetComponent<MeshRenderer>()!.ShadowCasting = ShadowCastingMode.Off;
        part.AddComponent<SphereCollider>().Radius = radius;
        part.AddComponent<ConstantForce>().Force = Vector3.Down * (BallTemplates.GravityForce * mass);
        var rigidbody = part.AddComponent<Rigidbody>();
        rigidbody.Mass = mass;
        rigidbody.AngularDrag = 4;
        rigidbody.Interpolation = BodyInterpolation.None;
        return rigidbody;
    }

    /// <param name="maxAngle">How far the joint can bend, in degrees.</param>
    private static void Connect(Rigidbody part, Rigidbody torso, Vector3 anchor, float maxAngle)
    {
        var joint = part.SceneObject.AddComponent<BallJoint>();
        joint.Connected = torso;
        joint.Anchor = anchor;
        joint.Bend = maxAngle;
    }
}
