using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Objects;

/// <summary>Moves or turns a block by a fixed amount, once or again and again, and takes along what stands on it.</summary>
public abstract class TranslateTween : Component
{
    /// <summary>
    /// Each start adds a set of tweens to those that run, and the newest set decides where the block is. Without this limit, a block that
    /// triggers itself after every pass would add sets without end.
    /// </summary>
    private const int MaxTweenSets = 20;

    private readonly Queue<Tween[]> sets = [];

    [field: Stored] public Vector3 Distance { get; set; }

    /// <summary>Begins by itself, without a trigger.</summary>
    [field: Stored] public bool Autoplay { get; set; } = true;
    [field: Stored] public bool OneTime { get; set; } = true;

    /// <summary>The duration of one pass, in seconds.</summary>
    [field: Stored] public float Duration { get; set; } = 1;
    [field: Stored] public float Delay { get; set; }

    /// <summary>The pauses before and after each pass.</summary>
    [field: Stored] public float PrependInterval { get; set; }
    [field: Stored] public float AppendInterval { get; set; }
    [field: Stored] public Ease Ease { get; set; } = Ease.Linear;

    /// <summary>-1 repeats the passes for ever.</summary>
    [field: Stored] public int Loops { get; set; } = -1;

    /// <summary>Every second pass goes back.</summary>
    [field: Stored] public bool Yoyo { get; set; }

    private bool startedAtLeastOnce;

    public event Action? OnStartEvent;

    /// <summary>Raised after each pass.</summary>
    public event Action? OnStepComplete;

    protected Rigidbody rigi { get; private set; } = null!;
    protected TranslateData translateData { get; private set; } = null!;

    /// <summary>How many of the tweens raise <see cref="OnStartEvent"/> and <see cref="OnStepComplete"/>.</summary>
    protected virtual int TweensWithEvents => 1;

    /// <summary>The duration of one pass. If that is no longer than a physics step, the block jumps, and this is 0.</summary>
    protected float TravelTime => Duration > Clock.StepLength ? Duration : 0;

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

    /// <summary>Sets the block moving. One that may do so only once ignores all further calls.</summary>
    public void StartTransition()
    {
        if (OneTime && startedAtLeastOnce) return;
        var tweens = getTween().ToArray();
        for (var i = 0; i < tweens.Length; i++) tweens[i] = Play(tweens[i], raisesEvents: i < TweensWithEvents);
        sets.Enqueue(tweens);
        if (sets.Count > MaxTweenSets)
            foreach (var oldest in sets.Dequeue()) oldest.Kill();
        startedAtLeastOnce = true;
        if (Loops < 0) MeshRenderer.MarkAsMoving(Transform);
    }

    /// <summary>
    /// Makes the tween play in rounds, with its pauses. The delay is part of the tween, because a separate wait would be cancelled if a
    /// trigger hid the block meanwhile. A block that jumps stays at each place for at least one physics step, otherwise one of the places
    /// would never be seen. A jump has no easing.
    /// </summary>
    private Tween Play(Tween tween, bool raisesEvents)
    {
        var jumps = TravelTime == 0;
        var shortestStay = jumps ? Clock.StepLength : 0;
        var passes = Tween.Sequence()
            .AppendInterval(MathF.Max(PrependInterval, shortestStay))
            .Append(tween)
            .AppendInterval(MathF.Max(AppendInterval, shortestStay))
            .Delayed(MathF.Max(Delay, 0))
            .Eased(jumps ? Ease.Linear : Ease)
            .On(TweenClock.Physics)
            .OwnedBy(this)
            .Loops(Loops, Yoyo && Loops != 0 ? TweenLoop.Yoyo : TweenLoop.Restart);
        if (raisesEvents) passes.OnStart(() => OnStartEvent?.Invoke()).OnStep(() => OnStepComplete?.Invoke());
        return passes;
    }
}
