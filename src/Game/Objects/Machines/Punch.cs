using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>A boxing glove on a spring. It shoots out of its box, along its negative z axis, and pushes marbles away.</summary>
public sealed class Punch : Component
{
    public const float Reach = 2.75f;

    private const float WindUpTime = 0.55f;
    private const float DrawBack = 0.4f;
    private const float TrembleSpeed = 60, TrembleWidth = 0.04f;
    private const float MinSpringLength = 0.05f;

    /// <summary>The invisible rigidbody that pushes the marbles.</summary>
    public Transform glove = null!;

    /// <summary>The visible glove, a child of the rigidbody.</summary>
    public Transform visibleGlove = null!;

    /// <summary>A collider around the spring, so that no ball gets behind the glove.</summary>
    public Transform sleeve = null!;

    /// <summary>One unit long at a scale of 1, and ends at the glove's origin.</summary>
    public Transform spring = null!;

    /// <summary>Makes the box wobble.</summary>
    public Jiggle enclosure = null!;
    public ParticleSystem stars = null!;

    public float punchTime;
    public float retractTime;
    public float interval;

    [Stored] private Vector3 home;
    private Beat beat = null!;
    private AudioSource sound = null!;

    /// <summary>At least one physics step for each direction. Otherwise the glove would never be fully extended.</summary>
    private float OutTime => MathF.Max(Beat.ValidSeconds(punchTime), Clock.StepLength);
    private float BackTime => MathF.Max(Beat.ValidSeconds(retractTime), Clock.StepLength);

    protected override void Awake()
    {
        // A copy already has this value. Its glove may be anywhere, because the copy may have been made during a punch.
        if (home == Vector3.Zero) home = glove.LocalPosition;
    }

    protected override void Start()
    {
        beat = new Beat(OutTime + BackTime + Beat.ValidSeconds(interval));
        sound = glove.SceneObject.AddEffectSource(Sounds.Find("swoosh"), volume: 0.8f, near: 3);
        sound.Pitch = 1.6f;
        glove.GetComponent<CollisionCallback>()!.OnEnter += Hit;
    }

    /// <summary>Shoots the glove out and draws it back.</summary>
    protected override void PhysicsStep()
    {
        beat.Step();

        // Rises from 0 to 1 on the way out, and falls back to 0 on the way back.
        var extended = Ease.InQuad.Evaluate(beat.Progress(0, OutTime)) - beat.Progress(OutTime, BackTime);
        var offset = Vector3.Back * (Reach * extended);
        glove.LocalPosition = home + offset;
        sleeve.LocalPosition = home + offset / 2;
        if (!beat.Reached(0)) return;
        sound.Play();
        enclosure.Play(); // Makes the box wobble.
    }

    /// <summary>Animates the visible glove, and stretches the spring so that it reaches the glove.</summary>
    protected override void Update()
    {
        // Before each punch, which is at time 0 of the cycle, the glove draws back and trembles.
        var tension = interval > 0 ? beat.RampUpTo(0, MathF.Min(WindUpTime, interval)) : 0;
        var tremble = MathF.Sin(beat.Time * TrembleSpeed) * TrembleWidth * tension;
        visibleGlove.LocalPosition = new Vector3(tremble, 0, DrawBack * Ease.OutQuad.Evaluate(tension));

        var springLength = spring.LocalPosition.z - glove.LocalPosition.z - visibleGlove.LocalPosition.z;
        spring.LocalScale = new Vector3(1, 1, MathF.Max(springLength, MinSpringLength));
    }

    /// <summary>Shows stars and plays a thud if the glove hits a movable object on its way out.</summary>
    private void Hit(Collision collision)
    {
        var isMovable = collision.Body is { IsKinematic: false };

        // Add a step, because the glove reaches its full length in the first step after OutTime.
        var isRetracting = beat.Time > OutTime + Clock.StepLength;
        if (!isMovable || isRetracting) return;

        stars.Transform.Position = collision.Contacts[0].Point;
        stars.Emit(16);
        sound.PlayOneShot(Sounds.Find("soccer-thud"));
    }
}
