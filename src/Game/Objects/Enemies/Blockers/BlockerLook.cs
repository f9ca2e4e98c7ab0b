using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Objects;

/// <summary>Shows what a blocker is about to do: it crouches, turns, marks where it will land, and hops there.</summary>
public sealed class BlockerLook : Component
{
    /// <summary>The blocker crouches during this last part of its wait.</summary>
    private const float CrouchingPart = 0.45f;
    private const float MaxCrouch = 0.28f;
    private const float HopHeight = 0.35f;
    private const float HeightOfMark = 0.02f;

    /// <summary>How fast the body blends into a new pose. Higher is faster.</summary>
    private const float PoseSpeed = 20;

    /// <summary>Set by the template.</summary>
    public BlockerAi blocker = null!;
    public Transform body = null!;
    public MeshRenderer landingMark = null!;
    public Jiggle landing = null!;
    public ParticleSystem dust = null!;
    public AudioSource thud = null!;

    private float crouch;

    protected override void Start() => blocker.OnLanded += Land;

    private void Land()
    {
        landing.Play();
        dust.Emit(12);
        thud.Play();
    }

    /// <summary>Animates the body according to the progress of the wait or the hop.</summary>
    protected override void Update()
    {
        var blend = MathF.Min(1, Clock.Delta * PoseSpeed);
        var progress = blocker.Progress;
        if (blocker.Move is { } move)
        {
            // Rise from the crouch in the first fifth of the hop, and stretch in the air.
            var flight = MathF.Sin(MathF.PI * Ease.InOutQuad.Evaluate(progress));
            var wantedCrouch = MathF.Max(0, 1 - progress * 5) - flight * 0.4f;
            crouch += (wantedCrouch - crouch) * blend;
            body.LocalPosition = Vector3.Up * (flight * HopHeight);

            // Under mirrored parents, the body would otherwise face the wrong way.
            var facing = Quaternion.LookRotation(Transform.Unmirror(move));
            body.Rotation = Quaternion.Slerp(body.Rotation, facing, blend);
            landingMark.Transform.Position = blocker.Target + Vector3.Up * HeightOfMark;
        }
        else
        {
            // Stand until the last part of the wait, and then crouch from 0 to 1.
            var wantedCrouch = MathF.Max(0, progress - 1 + CrouchingPart) / CrouchingPart;
            crouch += (wantedCrouch - crouch) * blend;
            body.LocalPosition = Vector3.Zero;
        }

        landingMark.Enabled = blocker.Move != null;

        var lowerAndWider = new Vector3(0.5f, -1, 0.5f);
        body.LocalScale = Vector3.One + lowerAndWider * (crouch * MaxCrouch);
    }
}
