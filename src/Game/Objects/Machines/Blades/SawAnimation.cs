using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Objects;

/// <summary>The blade of a cutting saw: it springs up, works its way along the route in bursts, and leaves when it is through.</summary>
public sealed class SawAnimation : Component
{
    private const float TurnsASecond = 2.3f;

    /// <summary>The part that bobs up and down in the cut.</summary>
    public Transform sawBlade = null!;
    public Transform disc = null!;
    public ParticleSystem chips = null!;
    public TrailRenderer kerf = null!;

    /// <summary>Each burst plays another variant of this sound.</summary>
    public AudioClip sawIns = null!;

    /// <summary>A sound for the end of a burst. It is never played.</summary>
    public AudioClip? sawOuts;
    public float speed;
    public float delay;
    public float frequency;
    public bool Flipped;

    /// <summary>Stored, because a copy may be made while the blade is scaled down to nothing.</summary>
    [Stored] private Vector3? targetScale;

    private Course route = new([]);
    private MovingGround ground;
    private AudioSource motor = null!;
    private Beat? burst;
    private Tween? growing;
    private float burstTime;
    private float travelled;
    private long stepsWaited;
    private bool started;
    private bool ended;

    /// <summary>Raised when the blade has reached the end of its route.</summary>
    public event Action? OnDone;

    /// <summary>Setting this to true starts the blade. If it is false again later, the blade bobs where it is.</summary>
    public bool Active
    {
        get;
        set
        {
            field = value;
            if (value) StartMotion();
        }
    }

    /// <summary>Puts the blade at the beginning of its route, scaled down to nothing.</summary>
    /// <param name="points">The route in world space.</param>
    public void Setup(IEnumerable<Vector3> points)
    {
        route = new Course(points);
        ground = new MovingGround(Transform.Parent);
        motor = SceneObject.AddEffectSource(sawIns, volume: 0.5f, near: 4);
        targetScale ??= Transform.LocalScale;
        Transform.LocalScale = Vector3.Zero;
        if (route.Length > 0) MoveAlong(0);
    }

    /// <summary>Starts the blade after its delay. Further calls do nothing.</summary>
    public void StartMotion() => started = true;

    /// <summary>Spins the blade, and moves it down into the cut and up again.</summary>
    protected override void Update()
    {
        if (burst is null || ended) return;
        var speedAnim = burst.Progress(0, burstTime);

        // The blade goes down and comes up again.
        sawBlade.LocalPosition = Vector3.Down * Ease.InOutQuad.Evaluate(1 - MathF.Abs(2 * speedAnim - 1));
        disc.LocalRotation *= Quaternion.AngleAxis(360 * TurnsASecond * Clock.Delta, Vector3.Right);
        chips.Emission = speedAnim <= 0.5f;
    }

    private void Begin()
    {
        // A burst takes two strokes: the blade moves on during the first and rests during the second.
        burstTime = Beat.ValidSeconds(frequency > 0 ? 2 / frequency : float.MaxValue);
        burst = new Beat(burstTime);
        kerf.Enabled = true;
        growing = Transform.DOScale(targetScale!.Value, 2).Eased(Ease.OutElastic).OwnedBy(this);
    }

    /// <summary>Waits until the delay is over, then moves the blade along its route in bursts.</summary>
    protected override void PhysicsStep()
    {
        if (started && burst is null)
        {
            // Count the delay in physics steps, which stop during a pause. Otherwise saws with different delays could start together after
            // the pause.
            var isDelayOver = stepsWaited * Clock.StepLength >= delay;
            stepsWaited++;
            if (isDelayOver) Begin();
        }

        if (burst is null || ended) return;
        burst.Step();
        if (burst.Reached(0)) motor.Play();

        var isResting = burst.Progress(0, burstTime) > 0.5f;
        if (!Active || isResting || route.Length == 0) return;

        MoveAlong(MathF.Max(speed, 0) * Clock.StepLength);
        if (travelled >= route.Length) End();
    }

    /// <summary>Moves the blade on by this distance, and turns it to where it goes.</summary>
    private void MoveAlong(float step)
    {
        // The blade faces from a point a little behind it to one a little ahead.
        const float sight = 0.2f;
        travelled = MathF.Min(travelled + step, route.Length);
        var ahead = Transform.Parent.Unmirror(ground.CarryOffset(route[travelled + sight] - route[travelled - sight]));
        var up = Flipped ? Vector3.Down : Vector3.Up;
        Transform.SetPositionAndRotation(ground.Carry(route[travelled]), Quaternion.LookRotation(ahead, up));
    }

    /// <summary>Lets the blade shrink to nothing, and reports that the cut is done.</summary>
    private void End()
    {
        ended = true;
        chips.Emission = false;
        kerf.Enabled = false;
        growing?.Kill();
        Transform.DOScale(Vector3.Zero, 0.4f).Eased(Ease.InBack).OwnedBy(this);
        OnDone?.Invoke();
    }
}
