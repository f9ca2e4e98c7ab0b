using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Tweens;
using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;

namespace Rollendra.Game.Objects;

/// <summary>Hides under a hatch in the floor, comes up while balls are near, and sucks them towards its mouth.</summary>
public sealed class VacuumEnemy : PreciseTrigger<GameEntity>
{
    private const float MaxRange = 1000;
    private const float MaxForce = 100_000;
    private const float WindTime = 0.55f;
    private const float LineWidth = 0.0625f;

    /// <summary>How fast the face turns to a ball. Higher is faster.</summary>
    private const float TurnSpeed = 10;

    /// <summary>The vacuum shrinks to nothing between these depths. Otherwise, it would be visible below floating tracks.</summary>
    private const float WholeDepth = 2;
    private const float GoneDepth = 6;

    public ParticleSystem windParticles = null!;
    public ForcePoint forceZone = null!;
    public AudioClip vacuumSound = null!;
    public SphereCollider sphereCollider = null!;

    /// <summary>The part that rises and sinks, including the mouth.</summary>
    public Transform VacuumGeometry = null!;
    public VacuumSuck mouth = null!;

    /// <summary>Turns to the ball that entered the range most recently.</summary>
    public Transform face = null!;

    private Tween transition = null!;
    private Tween soundTransition = null!;
    private GameEntity? prey;

    /// <summary>
    /// Whether the vacuum has just swallowed the last ball in range. It then finishes coming up before it sinks again, so that players see
    /// what happened to the ball.
    /// </summary>
    private bool sated;

    /// <summary>Balls within this distance wake the vacuum.</summary>
    [BuilderField] public float AgroRadius { get => sphereCollider.Radius; set => sphereCollider.Radius = Math.Clamp(value, 0, MaxRange); }

    [BuilderField]
    public float ForceRadius
    {
        get => forceZone.Range;
        set => forceZone.Range = forceZone.GetComponent<SphereCollider>()!.Radius = Math.Clamp(value, 0, MaxRange);
    }

    [BuilderField] public float Force { get => forceZone.Force; set => forceZone.Force = Math.Clamp(value, -MaxForce, MaxForce); }

    /// <summary>How far the vacuum sinks below the position of its block to hide.</summary>
    [BuilderField][field: Stored] public float TravelDistance { get; set; } = 10;

    [Draw]
    public GizmoData DrawAgroRadius() => Circle(AgroRadius, new Color(1, 0, 0, 0.8f), "AGRO", height: 0.4f);

    [Draw]
    public GizmoData DrawForceRadius() => Circle(ForceRadius, new Color(0, 1, 0, 0.8f), "FORCE", height: 1.3f);

    /// <summary>
    /// Draws a radius in the level editor. The circles have different heights above the floor: on the floor, half of each label would be
    /// hidden, and at the same height, circles of the same size would cover each other.
    /// </summary>
    private GizmoData Circle(float radius, Color color, string label, float height)
    {
        var averageScale = Transform.LocalScale.Sum() / 3;
        return new GizmoData(GizmoType.Circle, new()
        {
            ["radius"] = radius,
            ["color"] = color,
            ["local position"] = Vector3.Up * height,
            ["label"] = label,
            ["width"] = averageScale * LineWidth,
        });
    }

    /// <summary>Hides the vacuum below the floor, and creates the animation that raises it.</summary>
    protected override void Start()
    {
        var hiddenDepth = Math.Clamp(TravelDistance, -MaxRange, MaxRange);
        Lower(hiddenDepth);

        // When the sequence is played backwards, it starts with the interval, so the vacuum stays up for a moment before it sinks.
        transition = Tween.Sequence().Append(Tween.To(() => hiddenDepth, Lower, 0, 0.5f)).AppendInterval(1)
            .Eased(Ease.InOutQuad).On(TweenClock.Physics).OwnedBy(this).Keep().Paused();

        PrepareSound();
        PrepareWind();
        SetSuction(false);
    }

    private void PrepareSound()
    {
        var source = SceneObject.AddEffectSource(vacuumSound, volume: 0, near: 4);
        source.Loop = true;
        source.PlayOnAwake = true;
        source.Play();
        soundTransition = Tween.To(() => 0, volume => source.Volume = volume, 1, 1).Eased(Ease.InOutQuad).OwnedBy(this).Keep().Paused();
    }

    /// <summary>The particles start around the vacuum and fly inwards, hence the negative speed. They end just before the mouth.</summary>
    private void PrepareWind()
    {
        windParticles.StartExtents = Vector3.One * (ForceRadius * 0.8f);
        windParticles.Lifetime = WindTime;
        windParticles.Speed = -ForceRadius * 0.7f * Transform.LossyScale.x / WindTime;
    }

    private void Lower(float depth)
    {
        VacuumGeometry.Position = Transform.Position + Vector3.Down * depth;
        var size = Math.Clamp((GoneDepth - depth) / (GoneDepth - WholeDepth), 0, 1);
        face.LocalScale = Vector3.One * size;
        mouth.Enabled = size > 0;
    }

    private void SetSuction(bool on) => forceZone.Enabled = windParticles.Emission = on;

    protected override void OnEnter(GameEntity occupant) => prey = occupant;

    protected override void OnFirstEnter(GameEntity occupant)
    {
        sated = false;
        SetSuction(true);
        transition.PlayForward();
        soundTransition.PlayForward();
    }

    protected override void OnLastExit(GameEntity occupant)
    {
        prey = null;
        SetSuction(false);
        sated = !occupant.Alive;
        if (!sated) transition.PlayBackwards();
        soundTransition.PlayBackwards();
    }

    protected override void PhysicsStep()
    {
        base.PhysicsStep();
        if (!sated || transition.IsPlaying) return;
        sated = false;
        transition.PlayBackwards();
    }

    protected override void Update()
    {
        if (prey is not { IsAlive: true, Alive: true }) return;
        var towardsPrey = Transform.InverseTransformPoint(prey.Transform.Position).SetY(0);
        face.LocalRotation = Quaternion.Slerp(face.LocalRotation, Quaternion.LookRotation(towardsPrey), Clock.Delta * TurnSpeed);
    }
}
