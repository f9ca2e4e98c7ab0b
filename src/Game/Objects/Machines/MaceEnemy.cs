using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Race;

namespace Rollendra.Game.Objects;

/// <summary>A spiked head that slams down and breaks the balls under it. Before each slam, a warning grows where it will hit.</summary>
public sealed class MaceEnemy : Component
{
    private const float Rest = 1;
    private const float WindUpTime = 0.6f;
    private const float ShakePower = 10;
    private const float ShakeRadius = 8;
    private const float TrembleSpeed = 55, TrembleWidth = 0.07f;
    private const float MaxLength = 1000;

    /// <summary>The swish starts after this fraction of the swing.</summary>
    private const float SwishStart = 0.3f;

    /// <summary>Distance between the end of the arm and the centre of the head.</summary>
    private const float ArmGap = 0.2f;

    /// <summary>Height of the axle above the floor, if the block was placed as intended.</summary>
    private const float AxleHeight = 0.5f;

    private static readonly Vector3[] directions = [Vector3.Up, Vector3.Down, Vector3.Left, Vector3.Right, Vector3.Forward, Vector3.Back];

    /// <summary>Rotates together with the arm and the head, while the stand keeps still.</summary>
    public Transform swing = null!;
    public Transform arm = null!;
    public Transform head = null!;
    public SphereCollider headCollider = null!;
    public BreakBallOnContact[] breakBallOnContact = [];
    public ParticleSystem particles = null!;
    public ParticleSystem dust = null!;
    public AudioClip hitAudioClip = null!;
    public Jiggle recoil = null!;

    /// <summary>The visible part of the head, which trembles before a slam.</summary>
    public Transform spikes = null!;

    /// <summary>A mark on the floor at the point of impact.</summary>
    public Transform dent = null!;

    /// <summary>Fills the mark on the floor before a slam.</summary>
    public Transform warning = null!;

    [Stored] private Vector3 rotation = new(-180, 0, 0);
    [Stored] private float length = 3;
    private Beat beat = null!;
    private AudioSource slam = null!;
    private AudioSource swish = null!;

    /// <summary>The swing, in degrees about the mace's own axes.</summary>
    [BuilderField]
    public Vector3 Rotation
    {
        get => rotation;
        set
        {
            rotation = value;
            Fit();
        }
    }

    [BuilderField][field: Stored] public float Delay { get; set; }

    [BuilderField]
    public float Length
    {
        get => length;
        set
        {
            length = value;
            Fit();
        }
    }

    /// <summary>
    /// Has no effect, like <see cref="DelayAfterHit"/>: both pauses always last a second. Kept because stored levels contain them.
    /// </summary>
    [BuilderField][field: Stored] public float DelayBeforeHit { get; set; } = 1;
    [BuilderField][field: Stored] public float DelayAfterHit { get; set; } = 0.75f;
    [BuilderField][field: Stored] public float HitDuration { get; set; } = 0.5f;
    [BuilderField][field: Stored] public float RetractDuration { get; set; } = 0.75f;
    [BuilderField][field: Stored] public bool Shake { get; set; } = true;

    private float HitTime => Beat.ValidSeconds(HitDuration);
    private float RetractTime => Beat.ValidSeconds(RetractDuration);

    protected override void Awake() => Fit();

    private void Fit()
    {
        var reach = Math.Clamp(length, -MaxLength, MaxLength);
        arm.LocalScale = arm.LocalScale.SetZ(reach - ArmGap);
        head.LocalPosition = Vector3.Forward * reach;
        dent.LocalPosition = Quaternion.Euler(rotation) * head.LocalPosition + Vector3.Down * (AxleHeight - FloorMark.Lift);
    }

    protected override void Start()
    {
        beat = new Beat(HitTime + Rest + RetractTime + Rest, Delay);
        slam = particles.SceneObject.AddEffectSource(hitAudioClip, near: 5);
        swish = head.SceneObject.AddEffectSource(Sounds.Find("swoosh"), volume: 0.7f, near: 3);
        swish.Pitch = 0.8f;

        // Attach the blocks that the author has placed on the mace to its swinging part.
        foreach (var block in GetComponentsInChildren<Block>(includeInactive: true))
            if (ReferenceEquals(block.Transform.Parent, Transform)) block.Transform.SetParent(swing, keepWorld: false);
    }

    /// <summary>Swings the head down, lets it rest there, and swings it back.</summary>
    protected override void PhysicsStep()
    {
        beat.Step();
        var strikes = beat.Reached(HitTime);
        var wayDown = Ease.InExpo.Evaluate(beat.Progress(0, HitTime));
        var wayBack = beat.Progress(HitTime + Rest, RetractTime);

        // In the step of the impact, the head is all the way down. Rounding errors in the progress must not change that.
        swing.LocalRotation = Quaternion.Euler(rotation * (strikes ? 1 : wayDown - wayBack));
        if (beat.Reached(HitTime * SwishStart)) swish.Play();
        if (!strikes) return;
        ShowImpact();
        BreakBalls();
    }

    protected override void Update()
    {
        var nearing = beat.RampUpTo(HitTime, HitTime + WindUpTime);
        warning.LocalScale = new Vector3(nearing, 1, nearing);
        spikes.LocalPosition = Vector3.Right * (MathF.Sin(beat.Time * TrembleSpeed) * TrembleWidth * nearing);
    }

    /// <summary>Shows effects on the surface that the head has hit. Does nothing if there is no such surface.</summary>
    private void ShowImpact()
    {
        foreach (var direction in directions)
        {
            // Casts ignore colliders in which they start. So start inside the head, near its opposite side, and end slightly outside of it.
            var toSurface = Vector3.Scale(direction, Transform.LossyScale) * headCollider.Radius;
            var from = head.Position - toSurface * 0.9f;
            if (!Casts.Line(from, from + toSurface * 2, out var hit)) continue;
            ImpactFx(hit.Point, -direction);
            return;
        }
    }

    /// <summary>Breaks all balls under the head, and shakes the camera for the first of them.</summary>
    private void BreakBalls()
    {
        BreakableBall? firstBroken = null;
        foreach (var volume in breakBallOnContact)
        {
            if (!volume.HoldsBall) continue;

            // Trigger() is lazy: it breaks each ball as the loop reaches it.
            foreach (var ball in volume.Trigger()) firstBroken ??= ball;
        }

        if (firstBroken is null) return;
        CameraManager.Instance?.Shake(firstBroken.GetComponent<GameEntity>(), ShakePower, duration: 1);
    }

    /// <summary>Shows the sparks and dust of one slam, plays its sound and shakes the camera.</summary>
    public void ImpactFx(Vector3 position, Vector3 normal)
    {
        particles.Transform.SetPositionAndRotation(position, Quaternion.LookRotation(normal));
        particles.Emit(40);
        dust.Transform.SetPositionAndRotation(position, Quaternion.FromToRotation(Vector3.Up, normal));
        dust.Emit(18);
        recoil.Play();
        slam.Play();
        if (Shake) CameraManager.Instance?.Shake(position, ShakeRadius, ShakePower, duration: 1);
    }
}
