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
    private Vector3 place;
    private Action<SlimeAnimation>? gone;
    private float lifetime;
    private float age;

    public void Lie(Vector3 at, MovingGround on)
    {
        (place, ground) = (at, on);
        Follow();
    }

    /// <summary>Called in frames too, not only in physics steps, because a moving ground is drawn at positions between two steps.</summary>
    private void Follow()
    {
        if (ground is not { } floor) return;
        Transform.SetPositionAndRotation(
            floor.Carry(place), Quaternion.LookRotation(floor.CarryWay(Vector3.Forward), floor.CarryWay(Vector3.Up)));
    }

    protected override void PhysicsStep() => Follow();

    /// <param name="callback">Called when nothing is left of the stain.</param>
    public void Animate(Action<SlimeAnimation> callback)
    {
        gone = callback;
        age = 0;
        lifetime = moveTime + dissapearTime * Random.Shared.NextSingle();
        puddle.LocalEulerAngles = Vector3.Up * (360 * Random.Shared.NextSingle());
        Show();
    }

    /// <summary>The object stays active until its next use, because activating a trigger volume again allocates memory.</summary>
    public void Hide()
    {
        gone = null;
        puddle.LocalScale = Vector3.Zero;
        touch.Sticky = false;
    }

    protected override void Update()
    {
        if (gone is null) return;
        Follow();
        age += Clock.Delta;
        Show();
        if (age >= lifetime) gone(this);
    }

    /// <summary>The stain shrinks instead of sinking far, because floors are thin and it would show below them.</summary>
    private void Show()
    {
        var left = 1 - Ease.InExpo.Evaluate(age / MathF.Max(lifetime, SpreadTime));
        puddle.LocalScale = Vector3.One * (Ease.OutBack.Evaluate(age / SpreadTime) * left);
        touch.Sticky = left > 0.5f;
    }
}
