namespace Rollendra.Game.Objects;

/// <summary>A slime's stain: it spreads, lies for some seconds, and seeps into the floor.</summary>
public sealed class SlimeAnimation : Component
{
    private const float SpreadTime = 0.35f;

    /// <summary>Set by the slime, but not used here: the slime itself chooses where the stain lies.</summary>
    public float range;

    /// <summary>The shortest lifetime in seconds, and how many seconds chance may add to it.</summary>
    public float moveTime;
    public float dissapearTime;

    /// <summary>The visible stain.</summary>
    public Transform puddle = null!;
    public SlimeEffectOnTouch touch = null!;

    private MovingGround? ground;
    private Vector3 positionOnGround;
    private Action<SlimeAnimation>? onGone;
    private float lifetime;
    private float age;

    /// <param name="position">The position that <see cref="MovingGround.Carry"/> converts to the current one.</param>
    public void PutOn(MovingGround newGround, Vector3 position)
    {
        ground = newGround;
        positionOnGround = position;
        FollowGround();
    }

    /// <summary>Called in frames too, not only in physics steps, because a moving ground is drawn at positions between two steps.</summary>
    private void FollowGround()
    {
        if (ground is not { } floor) return;
        Transform.SetPositionAndRotation(
            floor.Carry(positionOnGround), Quaternion.LookRotation(floor.CarryOffset(Vector3.Forward), floor.CarryOffset(Vector3.Up)));
    }

    protected override void PhysicsStep() => FollowGround();

    /// <param name="callback">Called when nothing is left of the stain.</param>
    public void Animate(Action<SlimeAnimation> callback)
    {
        onGone = callback;
        age = 0;
        lifetime = moveTime + dissapearTime * Random.Shared.NextSingle();
        puddle.LocalEulerAngles = Vector3.Up * (360 * Random.Shared.NextSingle());
        Show();
    }

    /// <summary>The object stays active until its next use, because activating a trigger volume again allocates memory.</summary>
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

    /// <summary>The stain shrinks instead of sinking far, because floors are thin and it would show below them.</summary>
    private void Show()
    {
        var remaining = 1 - Ease.InExpo.Evaluate(age / MathF.Max(lifetime, SpreadTime));
        puddle.LocalScale = Vector3.One * (Ease.OutBack.Evaluate(age / SpreadTime) * remaining);
        touch.Sticky = remaining > 0.5f;
    }
}
