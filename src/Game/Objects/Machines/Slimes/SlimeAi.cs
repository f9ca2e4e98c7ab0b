using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Race;

namespace Rollendra.Game.Objects;

/// <summary>Hops around inside its fence and leaves sticky stains. Its moves and stains depend on the level's random seed.</summary>
public sealed class SlimeAi : Component
{
    private const int MaxAttempts = 100;
    private const float HopHeight = 0.45f;

    /// <summary>How fast the body turns to the direction of a hop. Higher is faster.</summary>
    private const float TurnSpeed = 9;

    /// <summary>The duration of a hop, in seconds.</summary>
    public float Duration;

    /// <summary>Maximum distance between the slime and a new stain, as a multiple of the slime's width.</summary>
    public float Range;

    /// <summary>Range of the random turn before each hop, in degrees: the slime turns by up to half of this to either side.</summary>
    public float rotationSpeed;

    /// <summary>Strength of the wobble, as a fraction of the slime's size.</summary>
    public float Offset = 0.15f;
    public float SpawnTime;
    public float SpawnSizeMin;
    public float SpawnSizeMax;
    public float SpawnRange;
    public float SpawnMoveTime;
    public float SpawnDissapearTime;

    /// <summary>Template of the stains.</summary>
    public string SlimeAnimationPrefab = "";
    public AudioClip slimeSound = null!;

    /// <summary>The visible slime, which wobbles and hops. The object itself stays on the ground.</summary>
    public Transform body = null!;
    public Jiggle recoil = null!;
    public ParticleSystem drops = null!;

    private readonly List<SlimeAnimation> stains = [];
    private Pool<SlimeAnimation> pool = null!;

    /// <summary>Cached delegate of <see cref="ReturnToPool"/>, to avoid an allocation for each stain.</summary>
    private Action<SlimeAnimation> returnToPoolCallback = null!;
    private SeededRandom rng = null!;
    private Beat hops = null!;
    private Beat drips = null!;
    private AudioSource sound = null!;
    private MovingGround ground;
    private Vector3 startPosition;
    private Vector3 targetPosition;
    private int stainsInUse;
    private bool boxedIn;

    [field: Stored] public Collider? Boundaries { get; set; }

    /// <summary>Direction of the current hop, horizontal and normalized. Relative to the ground's initial rotation.</summary>
    public Vector3 Direction { get; private set; }

    protected override void Start()
    {
        rng = GameManager.Instance?.Rng ?? new SeededRandom(0);
        Direction = new Vector3(rng.NextFloat(), 0, rng.NextFloat()).Normalized;
        pool = new Pool<SlimeAnimation>(initialCapacity: 0, MakeStain, PlaceStain, static stain => stain.Hide());
        returnToPoolCallback = ReturnToPool;

        // The first hop and the first stain come after a whole interval.
        hops = new Beat(Duration, delay: Duration);
        drips = new Beat(SpawnTime, delay: SpawnTime);
        sound = SceneObject.AddEffectSource(slimeSound, volume: 0.4f, near: 3);
        ground = MovingGround.Of(Transform);
        startPosition = targetPosition = Transform.Position;
        GetComponent<SlimeEffectOnTouch>()!.OnTouched += Splash;
    }

    /// <summary>Moves the slime from hop to hop, and lets it drip.</summary>
    protected override void PhysicsStep()
    {
        hops.Step();
        drips.Step();
        if (hops.Reached(0)) Hop();
        var progress = Ease.InOutQuad.Evaluate(hops.Progress(0, Duration));
        Transform.Position = ground.ToWorld(Vector3.Lerp(startPosition, targetPosition, progress));
        if (drips.Reached(0)) Drip();
    }

    /// <summary>Starts a hop of one unit in a random direction that doesn't lead out of the fence.</summary>
    private void Hop()
    {
        startPosition = targetPosition;
        for (var attempt = 0; attempt < MaxAttempts; attempt++)
        {
            var degrees = (rng.NextFloat() - 0.5f) * rotationSpeed;
            Direction = (Quaternion.AngleAxis(degrees, Vector3.Up) * Direction).Normalized;
            if (CrossesFence(startPosition + Direction)) continue;
            targetPosition = startPosition + Direction;
            boxedIn = false;
            sound.Play();
            drops.Emit(4);
            return;
        }

        if (!boxedIn) EngineLog.Info("Slime cannot move.");
        boxedIn = true;
    }

    /// <summary>Checks slightly above the floor, because a line along the bottom edge of a fence might miss it.</summary>
    private bool CrossesFence(Vector3 target) =>
        Utils.IntersectsCollider(Boundaries, ground.ToWorld(startPosition + Vector3.Up * 0.1f), ground.ToWorld(target + Vector3.Up * 0.1f));

    private void Drip()
    {
        var needsNewStain = stainsInUse == stains.Count;
        if (needsNewStain && !LevelBudget.Current.AllowsOrReports(BudgetKind.Objects, 1, Name)) return;
        stainsInUse++;
        pool.Get().Animate(returnToPoolCallback);
    }

    private void ReturnToPool(SlimeAnimation stain)
    {
        stainsInUse--;
        pool.Put(stain);
    }

    private SlimeAnimation MakeStain()
    {
        var stain = TemplateRegistry.Create(SlimeAnimationPrefab).GetComponent<SlimeAnimation>()!;
        stain.range = SpawnRange;
        stain.moveTime = SpawnMoveTime;
        stain.dissapearTime = SpawnDissapearTime;
        LevelBudget.Current.Reserve(stain, BudgetKind.Objects, 1);
        stains.Add(stain);
        return stain;
    }

    private void PlaceStain(SlimeAnimation stain)
    {
        var distance = Transform.LocalScale.x * rng.NextFloat() * Range;
        var (sine, cosine) = MathF.SinCos(rng.NextFloat() * MathF.Tau);
        stain.PutOn(ground, ground.FromWorld(Transform.Position) + new Vector3(cosine, 0, sine) * distance);
        stain.Transform.LocalScale = Vector3.One * rng.Range(SpawnSizeMin, SpawnSizeMax);
    }

    private void Splash()
    {
        recoil.Play();
        drops.Emit(16);
    }

    /// <summary>Animates the hop: the body jumps, wobbles and turns to the direction of the hop.</summary>
    protected override void Update()
    {
        var progress = hops.Progress(0, Duration);
        var wobble = Offset * MathF.Cos(progress * MathF.Tau);
        body.LocalScale = new Vector3(1 + wobble, 1 - wobble, 1 + wobble);
        var height = boxedIn ? 0 : HopHeight * MathF.Pow(MathF.Sin(progress * MathF.PI), 2);
        body.LocalPosition = Vector3.Up * height;

        // Turn the direction together with the ground. Under mirrored parents, the body would otherwise face the wrong way.
        var ahead = Transform.Unmirror(ground.OffsetToWorld(Direction));
        body.Rotation = Quaternion.Slerp(body.Rotation, Quaternion.LookRotation(ahead), Clock.Delta * TurnSpeed);
    }

    protected override void OnDestroy()
    {
        foreach (var stain in stains) DestroyLater(stain.SceneObject);
    }
}
