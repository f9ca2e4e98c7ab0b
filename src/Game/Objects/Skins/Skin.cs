using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>The visible part of a ball. Follows the ball, which is invisible itself, and reacts to what happens to it.</summary>
public abstract class Skin : Component
{
    private const float MaxReplaySpeed = 25;

    /// <summary>Whether the skin shop lists the skin.</summary>
    public bool available = true;

    /// <summary>Whether the skin shop hides the skin until it is unlocked.</summary>
    public bool secret;
    public bool syncPosition = true;
    public Vector3 positionOffset;
    public bool syncRotation = true;
    public bool syncScale = true;
    public Vector3 scaleMultiplier = Vector3.One;

    /// <summary>Radius of the round part to which slime sticks, as a fraction of the ball's radius.</summary>
    public float bodyRadius = 1;
    public Outline? outline;
    public Color baseOutlineColor = Color.Black;

    /// <summary>Tells players how to unlock the skin.</summary>
    public string hint = "";

    /// <summary>Theme that a level gets if a player wears this skin.</summary>
    public string themeId = "";

    protected BreakableBall? breakable;
    private readonly List<SceneObject> companions = [];
    private Vector3 lastPosition;

    /// <summary>The ball that wears the skin.</summary>
    public GameEntity? Player { get; set; }

    /// <summary>If false, the skin doesn't follow its ball.</summary>
    public bool InSync { get; set; } = true;

    public bool Available => available;
    public bool Secret => secret;
    public string Hint => hint;
    public string ThemeId => themeId;

    /// <summary>The outline colour that tells players apart. Null restores the skin's own colour.</summary>
    public Color? Highlight
    {
        get;
        set
        {
            field = value;
            if (outline != null) outline!.Color = value ?? baseOutlineColor;
        }
    }

    /// <summary>Called once, right after the skin was created.</summary>
    public virtual void Attach(GameEntity entity)
    {
        Player = entity;
        lastPosition = entity.Transform.Position;
        entity.OnEntityKilled += PlayerOnEntityKilled;
        entity.OnEntityRevived += PlayerOnEntityRevived;
        breakable = entity.GetComponent<BreakableBall>();
        if (breakable is { IsAlive: true }) breakable.OnContact += OnBallHit;

        // Apply the skin's own outline colour.
        Highlight = null;
        OnAttached();
    }

    public void Detach() => OnDetached();

    /// <summary>Copies the rotation of the skin that the ball wears. Used for previews, whose skins don't follow the ball.</summary>
    public virtual void Mirror(Skin worn) => Transform.Rotation = worn.Transform.Rotation;

    /// <summary>The skin's object, and its companions such as a hat or dust.</summary>
    public IEnumerable<SceneObject> Parts => companions.Append(SceneObject).Where(part => part.IsAlive);

    /// <summary>Moves the skin and its companions to a layer. Companions that are created later use the skin's layer as well.</summary>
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

    protected override void Awake()
    {
        // Reading Materials gives each renderer its own copies. Otherwise, equal skins would change colour together.
        foreach (var renderer in GetComponentsInChildren<Renderer>(includeInactive: true)) _ = renderer.Materials;

        // Otherwise, the skin would be merged into the level's static geometry whenever the ball rests. It isn't a child of the ball, whose
        // Rigidbody would prevent that.
        MeshRenderer.MarkAsMoving(Transform);
    }

    /// <summary>Balls are revived late in a frame. Without this update, the skin would be drawn once more at its old position.</summary>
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

    /// <summary>
    /// Returns the velocity of the ball. The marble of a replay has no Rigidbody, so its velocity is calculated from its movement since
    /// the last call. It is limited, because a replay can be fast-forwarded.
    /// </summary>
    protected Vector3 MeasureVelocity(GameEntity ball)
    {
        if (ball.GetComponent<Rigidbody>() is { } body) return body.Velocity;

        var moved = ball.Transform.Position - lastPosition;
        lastPosition = ball.Transform.Position;
        return Clock.Delta > 0 ? moved.Normalized * MathF.Min(moved.Length / Clock.Delta, MaxReplaySpeed) : Vector3.Zero;
    }

    protected override void OnDestroy()
    {
        foreach (var companion in companions) DestroyLater(companion);
        if (Player is null) return;
        Player.OnEntityKilled -= PlayerOnEntityKilled;
        Player.OnEntityRevived -= PlayerOnEntityRevived;
        if (breakable is not null) breakable.OnContact -= OnBallHit;
    }

    /// <summary>Creates an object that accompanies the ball, such as dust or a hat. It is destroyed together with the skin.</summary>
    protected SceneObject MakeCompanion(string template)
    {
        var companion = TemplateRegistry.Create(template);
        MeshRenderer.MarkAsMoving(companion.Transform);
        companions.RemoveAll(static older => !older.IsAlive);
        companions.Add(companion);
        if (SceneObject.Layer != Layers.Default) companion.SetLayerRecursive(SceneObject.Layer);
        return companion;
    }

    /// <summary>Keeps an item at an offset from a target without following the target's rotation.</summary>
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

    /// <summary>Plays the sound of a hit. Hits that make the ball dizzy have a power of exactly 1 and their own sound.</summary>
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

    /// <summary>Called when another skin replaces this one.</summary>
    protected virtual void OnDetached()
    {
    }
}
