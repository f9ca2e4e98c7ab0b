using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Objects;

/// <summary>
/// A clear ball with a hamster inside. The faster the ball rolls, the higher the hamster runs up the wall. When the ball breaks, the
/// hamster tumbles out.
/// </summary>
public sealed class HBall : BreakableSkin
{
    /// <summary>How far the hamster runs up the ball's inside, in degrees per unit of speed. Negative angles lead up the front.</summary>
    private const float Lean = -9;

    /// <summary>A ball that moves sideways more slowly than this doesn't roll.</summary>
    private const float MinRollSpeed = 0.1f;

    /// <summary>A ball that rises or sinks more slowly than this, without rolling, stands on a lift.</summary>
    private const float MinFallSpeed = 3;

    /// <summary>The hamster falls out with the speed of its ball divided by this.</summary>
    private const float SlowDown = 10;

    /// <summary>Set by the template.</summary>
    public Animator controller = null!;
    public Transform hamsterOrigin = null!;
    public RagdollController ragdollController = null!;

    /// <summary>The shell's hoops. They roll with it, in the player's colour.</summary>
    public MeshRenderer hoops = null!;
    public Renderer shadow = null!;

    /// <summary>Last horizontal direction of travel, in which the hamster looks when it stops. Initially towards the chase camera.</summary>
    private Vector3 lol = new Vector3(1, 0, -1).Normalized;

    public override void Mirror(Skin worn)
    {
        if (worn is not HBall { InSync: true } original) return;
        meshRenderer.Transform.Rotation = original.meshRenderer.Transform.Rotation;
        hamsterOrigin.Rotation = original.hamsterOrigin.Rotation;
        controller.Speed = original.controller.Speed;
    }

    protected override void Start()
    {
        if (Player?.Owner is { } owner) hoops.Material!.Color = Extensions.hexToColor(owner.Color);
    }

    protected override void Update()
    {
        base.Update();
        if (!InSync || Player is not { IsAlive: true } ball) return;
        meshRenderer.Transform.Rotation = ball.Transform.Rotation;

        // Balls with a Rigidbody animate the hamster in PhysicsStep. The marble of a replay has none, and moves once per frame.
        if (ball.GetComponent<Rigidbody>() is null) AnimateHamster(MeasureVelocity(ball));
    }

    protected override void PhysicsStep()
    {
        if (InSync && Player is { IsAlive: true } ball && ball.GetComponent<Rigidbody>() is { } body) AnimateHamster(body.Velocity);
    }

    private void AnimateHamster(Vector3 velocity)
    {
        var alongGround = velocity.SetY(0);
        var isRolling = alongGround.Length > MinRollSpeed;
        if (isRolling) lol = alongGround.Normalized;
        else if (velocity.Length < MinFallSpeed) velocity = Vector3.Zero;
        var direction = velocity == Vector3.Zero ? lol : velocity.Normalized;
        controller.Speed = velocity.Length;
        var leaning = Quaternion.AngleAxis(Lean * velocity.Length, Vector3.Cross(Vector3.Up, direction));
        hamsterOrigin.Rotation = leaning * Quaternion.LookRotation(direction);
    }

    protected override void OnBallBreaks(Vector3 force)
    {
        base.OnBallBreaks(force);
        hoops.Enabled = false;
        shadow.Enabled = false;

        // Stop following the ball. Otherwise, the skin would drag the hamster's limbs along.
        InSync = false;
        ragdollController.RagdollActive = true;
        ragdollController.SetVelocity(MeasureVelocity(Player!) / SlowDown);
        SetHamsterShadow(ShadowCastingMode.On);
    }

    protected override void OnEntityRevived()
    {
        base.OnEntityRevived();
        hoops.Enabled = true;
        shadow.Enabled = true;
        InSync = true;
        ragdollController.RagdollActive = false;
        SetHamsterShadow(ShadowCastingMode.Off);
    }

    /// <summary>Only outside its ball does the hamster cast a shadow, because the ball has a round one.</summary>
    private void SetHamsterShadow(ShadowCastingMode mode)
    {
        foreach (var part in ragdollController.GetComponentsInChildren<MeshRenderer>()) part.ShadowCasting = mode;
    }
}
