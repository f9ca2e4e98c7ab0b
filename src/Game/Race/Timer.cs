namespace Rollendra.Game.Race;

public enum DirectionType { Increment, Decrement }

/// <summary>The clock of a race or arena match. Counts game time up or down while the component is enabled.</summary>
public sealed class Timer : Component
{
    [Stored] private float time;
    private float initialTime;

    /// <summary>Raised when a clock that counts down reaches 0.</summary>
    public event Action OnTimeEnd = Nothing;

    /// <summary>Raised whenever the time is set, which happens every frame while the clock is running.</summary>
    public event Action<float>? OnTimeTick;

    [field: Stored] public DirectionType Direction { get; set; }

    public float Time
    {
        get => time;
        set
        {
            time = value;
            OnTimeTick?.Invoke(time);
        }
    }

    /// <summary>Seconds for which the clock has run, whether it counts up or down.</summary>
    public float Elapsed => MathF.Abs(time - initialTime);

    public void SetInitialTime(float value)
    {
        initialTime = value;
        Time = value;
    }

    public void StartTimer() => Enabled = true;

    public void StopTimer() => Enabled = false;

    protected override void Update()
    {
        var step = Direction == DirectionType.Decrement ? -Clock.Delta : Clock.Delta;
        Time = MathF.Max(time + step, 0);
        if (time != 0 || Direction != DirectionType.Decrement) return;

        OnTimeEnd();
        StopTimer();
    }

    private static void Nothing() { }
}
