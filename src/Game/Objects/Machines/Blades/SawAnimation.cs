using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Objects;

/// <summary>The blade of a saw that cuts a hole. It pops up, advances along its route in bursts, and disappears at the end.</summary>
public sealed class SawAnimation : Component
{
    private const float TurnsASecond = 2.3f;

    /// <summary>
    /// The dark cut stays visible for this long after the end, and then fades for as long. By then, the piece has fallen far enough to show
    /// the gap around it.
    /// </summary>
    private const float CutStaySeconds = 0.25f;

    /// <summary>The part that moves up and down in the cut.</summary>
    public Transform sawBlade = null!;
    public Transform disc = null!;
    public ParticleSystem chips = null!;

    /// <summary>Marks the cut behind the blade.</summary>
    public TrailRenderer cutTrail = null!;

    /// <summary>Sound of a burst. The clip has several variants, of which each burst plays another.</summary>
    public AudioClip sawIns = null!;

    /// <summary>Unused. Meant as the sound for the end of a burst.</summary>
    public AudioClip? sawOuts;
    public float speed;
    public float delay;
    public float frequency;
    public bool Flipped;

    /// <summary>Full size of the blade. Stored for copies: the blade may be scaled to zero when a copy of the saw is made.</summary>
    [Stored] private Vector3? targetScale;

    private Course route = new([]);
    private MovingGround ground;
    private AudioSource motor = null!;

    /// <summary>Timing of the blade, which advances in the first half of each cycle and rests in the second.</summary>
    private Beat? cycle;
    private Tween? growing;
    private float cycleTime;
    private float travelled;
    private long stepsWaited;
    private bool started;
    private bool ended;

    /// <summary>Raised when the blade has reached the end of its route.</summary>
    public event Action? OnDone;

    /// <summary>Setting this to true starts the blade. If it is set to false later, the blade keeps sawing but stops advancing.</summary>
    public bool Active
    {
        get;
        set
        {
            field = value;
            if (value) StartMotion();
        }
    }

    /// <summary>Places the blade at the start of its route, scaled to zero.</summary>
    /// <param name="points">The route in world space.</param>
    public void Setup(IEnumerable<Vector3> points)
    {
        route = new Course(points);
        ground = new MovingGround(Transform.Parent);
        motor = SceneObject.AddEffectSource(sawIns, volume: 0.5f, near: 4);

        // A copy already has this value. Its current scale may be zero.
        targetScale ??= Transform.LocalScale;
        Transform.LocalScale = Vector3.Zero;
        if (route.Length > 0) MoveAlong(0);
    }

    /// <summary>Starts the blade after its delay. Further calls do nothing.</summary>
    public void StartMotion() => started = true;

    protected override void Update()
    {
        if (cycle is null || ended) return;
        var progress = cycle.Progress(0, cycleTime);

        // In each cycle, the blade moves down into the cut and up again.
        sawBlade.LocalPosition = Vector3.Down * Ease.InOutQuad.Evaluate(1 - MathF.Abs(2 * progress - 1));
        disc.LocalRotation *= Quaternion.AngleAxis(360 * TurnsASecond * Clock.Delta, Vector3.Right);
        chips.Emission = progress <= 0.5f;
    }

    private void Begin()
    {
        // The frequency counts strokes, and a cycle consists of two: one in which the blade advances and one in which it rests.
        cycleTime = Beat.ValidSeconds(frequency > 0 ? 2 / frequency : float.MaxValue);
        cycle = new Beat(cycleTime);
        cutTrail.Enabled = true;

        // In a copy of a saw that has finished, the cut may have faded.
        cutTrail.StartColor = cutTrail.StartColor.WithAlpha(1);
        growing = Transform.DOScale(targetScale!.Value, 2).Eased(Ease.OutElastic).OwnedBy(this);
    }

    /// <summary>Waits until the delay is over, then moves the blade along its route in bursts.</summary>
    protected override void PhysicsStep()
    {
        if (started && cycle is null)
        {
            // Count the delay in physics steps, which stop while the game is paused. Otherwise, saws with different delays could start
            // together after a pause.
            var isDelayOver = stepsWaited * Clock.StepLength >= delay;
            stepsWaited++;
            if (isDelayOver) Begin();
        }

        if (cycle is null || ended) return;
        cycle.Step();
        if (cycle.Reached(0)) motor.Play();

        var isResting = cycle.Progress(0, cycleTime) > 0.5f;
        if (!Active || isResting || route.Length == 0) return;

        MoveAlong(MathF.Max(speed, 0) * Clock.StepLength);
        if (travelled >= route.Length) End();
    }

    /// <summary>Moves the blade along its route by this distance, and turns it to the direction of the route.</summary>
    private void MoveAlong(float step)
    {
        // The route's direction is that from a point just behind the blade to one just ahead of it.
        const float sampleDistance = 0.2f;
        travelled = MathF.Min(travelled + step, route.Length);
        var direction = route.PointAt(travelled + sampleDistance) - route.PointAt(travelled - sampleDistance);

        // Turn the direction together with the ground. Under mirrored parents, the blade would otherwise face the wrong way.
        var facing = Transform.Parent.Unmirror(ground.OffsetToWorld(direction));
        var up = Flipped ? Vector3.Down : Vector3.Up;
        Transform.SetPositionAndRotation(ground.ToWorld(route.PointAt(travelled)), Quaternion.LookRotation(facing, up));
    }

    /// <summary>Shrinks the blade to nothing, and reports that the cut is complete.</summary>
    private void End()
    {
        ended = true;
        chips.Emission = false;
        growing?.Kill();
        Transform.DOScale(Vector3.Zero, 0.4f).Eased(Ease.InBack).OwnedBy(this);
        Tween.To(() => cutTrail.StartColor.a, alpha => cutTrail.StartColor = cutTrail.StartColor.WithAlpha(alpha), 0, CutStaySeconds)
            .Delayed(CutStaySeconds).OwnedBy(this).OnComplete(() => cutTrail.Enabled = false);
        OnDone?.Invoke();
    }
}
