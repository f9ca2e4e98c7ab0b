namespace Rollendra.Game.Objects;

/// <summary>A stain that a slime leaves. It grows, stays for some seconds and shrinks again.</summary>
public sealed class SlimeAnimation : Component
{
    private const float SpreadTime = 0.35f;

    /// <summary>Unused: the slime itself chooses the position of the stain.</summary>
    public float range;

    /// <summary>Minimum lifetime in seconds.</summary>
    public float moveTime;

    /// <summary>Maximum random addition to the lifetime, in seconds.</summary>
    public float dissapearTime;

    /// <summary>The visible stain.</summary>
    public Transform puddle = null!;
    public SlimeEffectOnTouch touch = null!;

    private MovingGround? ground;
    private Vector3 positionOnGround;
    private Action<SlimeAnimation>? onGone;
    private float lifetime;
    private float age;

    /// <summary>Places the stain on a ground that may move.</summary>
    /// <param name="position">World position that the stain would have if the ground had never moved.</param>
    public void PutOn(MovingGround newGround, Vector3 position)
    {
        ground = newGround;
        positionOnGround = position;
        FollowGround();
    }

    /// <summary>Called in each physics step and in each frame, because a moving ground is drawn at interpolated positions.</summary>
    private void FollowGround()
    {
        if (ground is not { } floor) return;
        Transform.SetPositionAndRotation(
            floor.ToWorld(positionOnGround),
            Quaternion.LookRotation(floor.OffsetToWorld(Vector3.Forward), floor.OffsetToWorld(Vector3.Up)));
    }

    protected override void PhysicsStep() => FollowGround();

    /// <param name="callback">Called when the stain has disappeared.</param>
    public void Animate(Action<SlimeAnimation> callback)
    {
        onGone = callback;
        age = 0;
        lifetime = moveTime + dissapearTime * Random.Shared.NextSingle();
        puddle.LocalEulerAngles = Vector3.Up * (360 * Random.Shared.NextSingle());
        Show();
    }

    /// <summary>Makes the stain invisible. Its object stays active, because reactivating a trigger volume allocates memory.</summary>
    public void Hide()
    {
        onGone = null;
        puddle.LocalScale = Vector3.Zero;
        touch.Sticky = false;
    }

    protected override void Update()
    {
        if (onGone is null) return;
        FollowGround();
        age += Clock.Delta;
        Show();
        if (age >= lifetime) onGone(this);
    }

    /// <summary>Updates the size of the stain. It shrinks instead of sinking, because it would be visible below thin floors.</summary>
    private void Show()
    {
        var remaining = 1 - Ease.InExpo.Evaluate(age / MathF.Max(lifetime, SpreadTime));
        puddle.LocalScale = Vector3.One * (Ease.OutBack.Evaluate(age / SpreadTime) * remaining);
        touch.Sticky = remaining > 0.5f;
    }
}
