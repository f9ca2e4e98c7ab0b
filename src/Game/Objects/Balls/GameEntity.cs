using Rollendra.Engine.Graphics;
using Rollendra.Game.Data;

namespace Rollendra.Game.Objects;

/// <summary>The state of a ball in the game: its player and team, its speeds, whether it is alive, and its effects.</summary>
public sealed class GameEntity : Component
{
    /// <summary>Templates of the effects that the ball can get. The last part of each path is the effect's id.</summary>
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

    /// <summary>Raised with the force that broke the ball, or with zero if the ball fell.</summary>
    public event Action<Vector3>? OnEntityKilled;

    /// <summary>Raised once per life. A ball that falls and then breaks raises <see cref="OnEntityKilled"/> twice.</summary>
    public event Action OnDied = Nothing;
    public event Action OnEntityRevived = Nothing;

    [NotStored] public Player Owner = null!;

    public bool Alive { get; private set; } = true;

    /// <summary>How often the ball was killed.</summary>
    public int Deahts { get; set; }

    /// <summary>If false, the driver doesn't move the ball. Set by the race or arena, and always false while the ball is held.</summary>
    public bool Controllable { get => field && !Held; set; } = true;

    /// <summary>
    /// Whether a skin shop holds the ball. Separate from <see cref="Controllable"/>, so that closing the shop doesn't release a ball that
    /// the race has stopped.
    /// </summary>
    public bool Held { get; set; }

    /// <summary>The camera that follows this ball.</summary>
    [NotStored] public Camera? Camera;
    [NotStored] public Skin? Skin;

    /// <summary>Acceleration with arcade handling, in units per second squared.</summary>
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

    /// <summary>Angular acceleration with realistic handling.</summary>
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

    /// <summary>Hides the effects together with the ball, for example during a teleport. Update shows them again.</summary>
    protected override void OnDisable()
    {
        foreach (var active in activeEffect.Values) active.Effect.SceneObject.Active = false;
    }

    protected override void OnDestroy() => ClearAllEffects();

    /// <summary>Starts an effect. If it is already active, its time starts again.</summary>
    public Effect ApplyEffect(string id)
    {
        var key = id.ToLowerInvariant();
        if (!activeEffect.TryGetValue(key, out var active))
        {
            active = new EffectInTime(CreateEffect(key));
            activeEffect[key] = active;
            active.Effect.OnAttached(this);
        }

        active.TimeOfOccurence = Clock.Time;
        active.Effect.iteration++;
        active.Effect.OnTriggered(this);
        return active.Effect;
    }

    private Effect CreateEffect(string key)
    {
        var path = effects.FirstOrDefault(path => KeyOf(path) == key)
            ?? throw new ArgumentException($"[{Name}] has no effect [{key}].");
        return TemplateRegistry.Create(path).GetComponent<Effect>()!;
    }

    private static string KeyOf(string path) => path[(path.LastIndexOf('/') + 1)..].ToLowerInvariant();

    /// <param name="id">In lower case.</param>
    public bool HasEffect(string id) => activeEffect.ContainsKey(id);

    public void ClearAllEffects()
    {
        foreach (var active in activeEffect.Values) active.Effect.OnDetached(this);
        activeEffect.Clear();
    }

    /// <summary>Ends the effects whose time is over, and applies the others to the ball's speeds.</summary>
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

    /// <summary>Shows an effect and multiplies the ball's speeds by it.</summary>
    private void Apply(Effect effect)
    {
        if (effect.Buff != BuffType.Speed) throw new ArgumentOutOfRangeException(nameof(effect), effect.Buff, "Unknown buff.");

        // OnDisable hides the effects when the ball is deactivated.
        effect.SceneObject.Active = true;
        speed *= effect.BuffMultiplier;
        maxSpeed *= effect.BuffMultiplier;
        torque *= effect.BuffMultiplier;
    }

    /// <summary>Activates or deactivates the ball together with its skin, which is a separate object.</summary>
    public void Show(bool on)
    {
        SceneObject.Active = on;
        if (Skin != null) Skin!.SceneObject.Active = on;
    }

    /// <summary>Kills the ball. If it is already dead, because it fell before it broke, this counts as another death.</summary>
    /// <param name="force">The force that broke the ball, or zero if it fell.</param>
    public void Kill(Vector3 force = default)
    {
        var wasAlive = Alive;
        Alive = false;
        Deahts++;
        ClearAllEffects();
        OnEntityKilled?.Invoke(force);
        if (wasAlive) OnDied();
    }

    /// <summary>Runs the action once, when the ball is revived.</summary>
    public void QueueRevived(Action action) => revivedQueue.Add(action);

    /// <summary>
    /// Revives the ball without effects, at the given point or in place. Components that have changed anything else about the ball reset it
    /// in <see cref="OnEntityRevived"/> or <see cref="QueueRevived"/>.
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

        // Also clear effects and touches from after the ball's death.
        ClearAllEffects();
        GetComponent<LastTouch>()?.DeleteLastContact();
        foreach (var action in revivedQueue.ToArray()) action();
        revivedQueue.Clear();
        OnEntityRevived();
    }

    /// <summary>Initial subscriber, so that the events are never null.</summary>
    private static void Nothing() { }
}
