namespace Rollendra.Game.Objects;

/// <summary>Moves or turns a block according to a value from another block, such as a proximity sensor.</summary>
public abstract class ManualMover : Component
{
    [Stored] private float value;
    private bool started;

    [field: Stored] public Vector3 Distance { get; set; }
    [field: Stored] public Ease Ease { get; set; } = Ease.Linear;

    /// <summary>The progress of the movement, from 0 to 1.</summary>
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

    /// <param name="fraction">The progress after easing, from 0 to 1.</param>
    protected abstract void Apply(float fraction);

    protected override void Start()
    {
        started = true;
        RememberStart();
        Apply();
    }

    /// <summary>The clamp stops the block at both ends of its movement, even with eases that overshoot.</summary>
    private void Apply() => Apply(Math.Clamp(Ease.Evaluate(value), 0, 1));
}
