using Rollendra.Engine.Graphics;
using Rollendra.Game.Data;

namespace Rollendra.Game.Objects;

/// <summary>Every ball's record as an actor: whose it is, how fast it may be, whether it lives, and what befalls it.</summary>
public sealed class GameEntity : Component
{
    /// <summary>The templates of the effects that it can get; the last part of each path is the effect's id.</summary>
    public string[] effects = [];
    public TeamType Team;

    [Stored] private float speed;
    [Stored] private float maxSpeed;
    [Stored] private float torque;
    private float originalSpeed;
    private float originalMaxSpeed;
    private float originalTorque;
    private readonly Dictionary<string, EffectInTime> activeEffect = [];
    private readonly List<string> expired = [];
    private readonly List<Action> revivedQueue = [];

    private sealed record EffectInTime(Effect Effect)
    {
        public double TimeOfOccurence;
    }

    /// <summary>Zero force: it fell. Any other: the force with which it broke.</summary>
    public event Action<Vector3>? OnEntityKilled;

    /// <summary>Raised once until it comes back: a ball that fell can still break on its way down.</summary>
    public event Action OnDied = Nothing;
    public event Action OnEntityRevived = Nothing;

    [NotStored] public Player Owner = null!;

    public bool Alive { get; private set; } = true;

    /// <summary>How often it was killed.</summary>
    public int Deahts { get; set; }

    /// <summary>Off: the ball ignores its driver. This is what the race or arena says, unless somebody holds the ball.</summary>
    public bool Controllable { get => field && !Held; set; } = true;

    /// <summary>A skin shop has it for a while. Apart from the other switch, so that it gives back only what it took.</summary>
    public bool Held { get; set; }

    /// <summary>The camera that follows this ball.</summary>
    [NotStored] public Camera? Camera;
    [NotStored] public Skin? Skin;

    /// <summary>What the arcade model adds to the speed each second.</summary>
    public float Speed
    {
        get => speed;
        set => speed = originalSpeed = value;
    }

    public float MaxSpeed
    {
        get => maxSpeed;
        set => maxSpeed = originalMaxSpeed = value;
    }

    /// <summary>The spin that the realistic model adds each second.</summary>
    public float Torque
    {
        get => torque;
        set => torque = originalTorque = value;
    }

    protected override void Awake()
    {
        originalSpeed = speed;
        originalMaxSpeed = maxSpeed;
        originalTorque = torque;
    }

    /// <summary>
    /// While a teleport or a switch has the ball, nothing is to be seen of its effects either. Its next frame shows those that still run.
    /// </summary>
    protected override void OnDisable()
    {
        foreach (var active in activeEffect.Values) active.Effect.SceneObject.Active = false;
    }

    protected override void OnDestroy() => ClearAllEffects();

    /// <summary>Begins an effect, or lets one that runs last its whole time again.</summary>
    public Effect ApplyEffect(string id)
    {
        var key = id.ToLowerInvariant();
        if (!activeEffect.TryGetValue(key, out var active))
        {
            active = new EffectInTime(Make(key));
            activeEffect[key] = active;
            active.Effect.OnAttached(this);
        }

        active.TimeOfOccurence = Clock.Time;
        active.Effect.iteration++;
        active.Effect.OnTriggered(this);
        return active.Effect;
    }

    private Effect Make(string key)
    {
        var path = effects.FirstOrDefault(path => path[(path.LastIndexOf('/') + 1)..].ToLowerInvariant() == key)
            ?? throw new ArgumentException($"[{Name}] has no effect [{key}].");
        return TemplateRegistry.Create(path).GetComponent<Effect>()!;
    }

    /// <param name="id">In lower case.</param>
    public bool HasEffect(string id) => activeEffect.ContainsKey(id);

    public void ClearAllEffects()
    {
        foreach (var active in activeEffect.Values) active.Effect.OnDetached(this);
        activeEffect.Clear();
    }

    protected override void Update()
    {
        speed = originalSpeed;
        maxSpeed = originalMaxSpeed;
        torque = originalTorque;
        if (activeEffect.Count == 0) return;

        foreach (var (id, active) in activeEffect)
            if (active.TimeOfOccurence + active.Effect.Duration < Clock.Time) expired.Add(id);
        foreach (var id in expired)
        {
            activeEffect.Remove(id, out var ended);
            ended!.Effect.OnDetached(this);
        }

        expired.Clear();
        foreach (var active in activeEffect.Values) Apply(active.Effect);
    }

    private void Apply(Effect effect)
    {
        if (effect.Buff != BuffType.Speed) throw new ArgumentOutOfRangeException(nameof(effect), effect.Buff, "Unknown buff.");
        effect.SceneObject.Active = true;
        speed *= effect.BuffMultiplier;
        maxSpeed *= effect.BuffMultiplier;
        torque *= effect.BuffMultiplier;
    }

    /// <summary>Takes the ball out of the level or puts it back, with its skin, which is an object of its own beside it.</summary>
    public void Show(bool on)
    {
        SceneObject.Active = on;
        if (Skin != null) Skin!.SceneObject.Active = on;
    }

    /// <summary>Without a force the ball fell. Killing a dead ball counts once more.</summary>
    public void Kill(Vector3 force = default)
    {
        var died = Alive;
        Alive = false;
        Deahts++;
        ClearAllEffects();
        OnEntityKilled?.Invoke(force);
        if (died) OnDied();
    }

    /// <summary>Runs the action once, when the ball comes back.</summary>
    public void QueueRevived(Action action) => revivedQueue.Add(action);

    /// <summary>
    /// Brings the ball back as if nothing had befallen it, to a place or where it is. This is all that every return restores; whoever
    /// holds or changes a ball in another way undoes it now.
    /// </summary>
    public void Revive(ReturnPoint? at = null)
    {
        if (at is { } point)
        {
            Transform.Position = point.Position;
            GetComponent<Gravity>()?.Restore(point.Down);
        }

        Alive = true;
        Show(true);

        // What touched it since its death counts no more than what did before.
        ClearAllEffects();
        GetComponent<LastTouch>()?.DeleteLastContact();
        foreach (var action in revivedQueue.ToArray()) action();
        revivedQueue.Clear();
        OnEntityRevived();
    }

    private static void Nothing() { }
}
