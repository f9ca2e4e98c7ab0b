using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>The visible body of a ball: follows it and reacts to what happens to it. The ball itself has no look.</summary>
public abstract class Skin : Component
{
    private const float FastestReplay = 25;

    /// <summary>Offered in the skin shop.</summary>
    public bool available = true;

    /// <summary>Listed there only once it is unlocked.</summary>
    public bool secret;
    public bool syncPosition = true;
    public Vector3 positionOffset;
    public bool syncRotation = true;
    public bool syncScale = true;
    public Vector3 scaleMultiplier = Vector3.One;
    public Outline? outline;
    public Color baseOutlineColor = Color.Black;

    /// <summary>How to unlock it.</summary>
    public string hint = "";

    /// <summary>The theme that it calls up in a level.</summary>
    public string themeId = "";

    protected BreakableBall? breakable;
    private readonly List<SceneObject> companions = [];
    private Vector3 lastPlace;

    /// <summary>The ball that wears the skin.</summary>
    public GameEntity? Player { get; set; }

    /// <summary>Off: the skin stays where it is.</summary>
    public bool InSync { get; set; } = true;

    public bool Available => available;
    public bool Secret => secret;
    public string Hint => hint;
    public string ThemeId => themeId;

    /// <summary>Tells players apart; none gives the skin's own outline back.</summary>
    public Color? Highlight
    {
        get;
        set
        {
            field = value;
            if (outline != null) outline!.Color = value ?? baseOutlineColor;
        }
    }

    /// <summary>Called once, right after the skin was made.</summary>
    public virtual void Attach(GameEntity entity)
    {
        Player = entity;
        lastPlace = entity.Transform.Position;
        entity.OnEntityKilled += PlayerOnEntityKilled;
        entity.OnEntityRevived += PlayerOnEntityRevived;
        breakable = entity.GetComponent<BreakableBall>();
        if (breakable != null) breakable!.OnContact += OnBallHit;
        Highlight = null;
        OnAttached();
    }

    public void Detach() => OnDetached();

    /// <summary>Lets a likeness, which follows no ball, stand as the skin that the ball wears does.</summary>
    public virtual void Mirror(Skin worn) => Transform.Rotation = worn.Transform.Rotation;

    /// <summary>The skin, and all that it wears and stirs up.</summary>
    public IEnumerable<SceneObject> Parts => companions.Append(SceneObject).Where(part => part.IsAlive);

    /// <summary>Counts for later parts, too.</summary>
    public void MoveToLayer(int layer)
    {
        foreach (var part in Parts) part.SetLayerRecursive(layer);
    }

    private void PlayerOnEntityKilled(Vector3 force)
    {
        if (force == Vector3.Zero) OnBallFalls();
        else OnBallBreaks(force);
    }

    private void PlayerOnEntityRevived()
    {
        OnEntityRevived();
        Update();
    }

    /// <summary>Each skin colours materials of its own, so that equal skins don't change together.</summary>
    protected override void Awake()
    {
        foreach (var renderer in GetComponentsInChildren<Renderer>(includeInactive: true)) _ = renderer.Materials;

        // It doesn't hang on its ball, and would be gathered with the level whenever that rests.
        MeshRenderer.MarkRestless(Transform);
    }

    /// <summary>Balls come back late in a frame, which would show them once more where they were lost.</summary>
    protected override void OnEnable()
    {
        if (Player != null) Update();
    }

    protected override void Update() => Follow();

    protected void Follow()
    {
        if (!InSync || Player == null) return;
        var ball = Player!.Transform;
        if (syncPosition) Transform.Position = ball.Position + positionOffset;
        if (syncRotation) Transform.Rotation = ball.Rotation;
        if (syncScale) Transform.LocalScale = Vector3.Scale(ball.LocalScale, scaleMultiplier);
    }

    /// <summary>The marble of a replay has no body to ask, and may be wound on faster than any ball rolls.</summary>
    protected Vector3 Velocity(GameEntity ball)
    {
        if (ball.GetComponent<Rigidbody>() is { } body) return body.Velocity;

        var moved = ball.Transform.Position - lastPlace;
        lastPlace = ball.Transform.Position;
        return Clock.Delta > 0 ? moved.Normalized * MathF.Min(moved.Length / Clock.Delta, FastestReplay) : Vector3.Zero;
    }

    protected override void OnDestroy()
    {
        foreach (var companion in companions) DestroyLater(companion);
        if (Player is null) return;
        Player.OnEntityKilled -= PlayerOnEntityKilled;
        Player.OnEntityRevived -= PlayerOnEntityRevived;
        if (breakable is not null) breakable.OnContact -= OnBallHit;
    }

    /// <summary>Makes something that flies or lies about the ball and goes with the skin.</summary>
    protected SceneObject MakeCompanion(string template)
    {
        var made = TemplateRegistry.Create(template);
        MeshRenderer.MarkRestless(made.Transform);
        companions.RemoveAll(static companion => !companion.IsAlive);
        companions.Add(made);
        if (SceneObject.Layer != Layers.Default) made.SetLayerRecursive(SceneObject.Layer);
        return made;
    }

    /// <summary>Lets something stay beside another thing without turning with it.</summary>
    protected static void KeepAt(SceneObject item, Transform target, Vector3 offset, SyncTransform.SyncMode mode)
    {
        var follow = item.GetOrAddComponent<SyncTransform>();
        follow.Mode = mode;
        follow.syncPosition = true;
        follow.PositionOffset = offset;
        follow.Target = target;
    }

    protected void Play(AudioClip? clip, float volume)
    {
        if (clip != null) Utils.PlayEffect(clip!, Transform.Position, volume);
    }

    /// <summary>The hit that makes the ball dizzy has a power of exactly 1 and a sound of its own.</summary>
    protected void PlayContact(AudioClip? contact, AudioClip? dizzy, float power, float contactVolume, float dizzyVolume = 0.5f)
    {
        if (power == 1) Play(dizzy, dizzyVolume);
        else Play(contact, contactVolume);
    }

    protected virtual void OnAttached()
    {
    }

    protected virtual void OnBallBreaks(Vector3 force)
    {
    }

    protected virtual void OnBallFalls()
    {
    }

    protected virtual void OnBallHit(Vector3 normal, float power)
    {
    }

    protected virtual void OnEntityRevived()
    {
    }

    /// <summary>Another skin takes its place.</summary>
    protected virtual void OnDetached()
    {
    }
}
