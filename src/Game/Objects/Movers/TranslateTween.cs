using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Objects;

/// <summary>Moves or turns a block by a fixed amount, once or in a loop, and carries along the objects on it.</summary>
public abstract class TranslateTween : Component
{
    /// <summary>Without this limit, a block that triggers itself after every loop would add more and more tweens.</summary>
    private const int MaxTweenSets = 20;

    /// <summary>One entry per StartTransition() call, oldest first. All keep running, and the newest decide where the block is.</summary>
    private readonly Queue<Tween[]> tweenSets = [];

    [field: Stored] public Vector3 Distance { get; set; }

    /// <summary>Whether the block starts moving by itself, without a trigger.</summary>
    [field: Stored] public bool Autoplay { get; set; } = true;
    [field: Stored] public bool OneTime { get; set; } = true;

    /// <summary>Duration of the movement in one loop, in seconds.</summary>
    [field: Stored] public float Duration { get; set; } = 1;
    [field: Stored] public float Delay { get; set; }

    /// <summary>The pauses before and after the movement in each loop, in seconds.</summary>
    [field: Stored] public float PrependInterval { get; set; }
    [field: Stored] public float AppendInterval { get; set; }
    [field: Stored] public Ease Ease { get; set; } = Ease.Linear;

    /// <summary>The number of loops. -1 repeats them forever.</summary>
    [field: Stored] public int Loops { get; set; } = -1;

    /// <summary>Whether every second loop runs backwards.</summary>
    [field: Stored] public bool Yoyo { get; set; }

    private bool startedAtLeastOnce;

    public event Action? OnStartEvent;

    /// <summary>Raised after each loop.</summary>
    public event Action? OnStepComplete;

    protected Rigidbody rigi { get; private set; } = null!;
    protected TranslateData translateData { get; private set; } = null!;

    /// <summary>How many of the tweens from <see cref="getTween"/>, counted from the first, raise the events.</summary>
    protected virtual int EventTweenCount => 1;

    /// <summary>The duration of the movement, or 0 if it is no longer than a physics step. The block then jumps.</summary>
    protected float TravelTime => Duration > Clock.StepLength ? Duration : 0;

    /// <summary>Creates the tweens for one loop without its pauses. They run at the same time.</summary>
    protected abstract IEnumerable<Tween> getTween();

    protected override void Awake()
    {
        translateData = this.GetOrAddComponent<TranslateData>();
        rigi = this.GetOrAddComponent<Rigidbody>();
        rigi.IsKinematic = true;
        rigi.Interpolation = BodyInterpolation.Interpolate;
    }

    protected override void Start()
    {
        if (Autoplay) StartTransition();
    }

    /// <summary>Starts the movement. Does nothing if <see cref="OneTime"/> is set and the block has moved before.</summary>
    public void StartTransition()
    {
        if (OneTime && startedAtLeastOnce) return;
        var tweens = getTween().ToArray();
        for (var i = 0; i < tweens.Length; i++) tweens[i] = PlayInLoops(tweens[i], raisesEvents: i < EventTweenCount);

        // Earlier tweens keep running, but only a limited number of them.
        tweenSets.Enqueue(tweens);
        if (tweenSets.Count > MaxTweenSets)
            foreach (var oldest in tweenSets.Dequeue()) oldest.Kill();
        startedAtLeastOnce = true;

        var isEndless = Loops < 0;
        if (isEndless) MeshRenderer.MarkAsMoving(Transform);
    }

    /// <summary>Plays a tween with the delay, pauses, easing and loops that the author has set.</summary>
    private Tween PlayInLoops(Tween tween, bool raisesEvents)
    {
        // A block that jumps isn't eased. It stays at both positions for at least one physics step, so that it is seen there.
        var jumps = TravelTime == 0;
        var minPause = jumps ? Clock.StepLength : 0;

        // The delay is part of the tween, because a separate wait would be cancelled if a trigger hid the block meanwhile.
        var sequence = Tween.Sequence()
            .AppendInterval(MathF.Max(PrependInterval, minPause))
            .Append(tween)
            .AppendInterval(MathF.Max(AppendInterval, minPause))
            .Delayed(MathF.Max(Delay, 0))
            .Eased(jumps ? Ease.Linear : Ease)
            .On(TweenClock.Physics)
            .OwnedBy(this)
            .Loops(Loops, Yoyo ? TweenLoop.Yoyo : TweenLoop.Restart);
        if (raisesEvents) sequence.OnStart(() => OnStartEvent?.Invoke()).OnStep(() => OnStepComplete?.Invoke());
        return sequence;
    }
}
