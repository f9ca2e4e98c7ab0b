namespace Rollendra.Game.Objects;

/// <summary>Moves a block along its way by a value that comes from another block's trigger, such as how near a ball is.</summary>
public abstract class ManualMover : Component
{
    [Stored] private float value;
    private bool started;

    [field: Stored] public Vector3 Distance { get; set; }
    [field: Stored] public Ease Ease { get; set; } = Ease.Linear;

    /// <summary>From 0 at the start of the way to 1 at its end.</summary>
    public float Value
    {
        get => value;
        set
        {
            if (this.value == value) return;
            this.value = value;
            if (started) Apply();
        }
    }

    protected abstract void RememberStart();

    /// <param name="fraction">How much of the way lies behind the block.</param>
    protected abstract void Apply(float fraction);

    protected override void Start()
    {
        started = true;
        RememberStart();
        Apply();
    }

    /// <summary>The block stops at both ends of its way, even with eases that overshoot.</summary>
    private void Apply() => Apply(Math.Clamp(Ease.Evaluate(value), 0, 1));
}
