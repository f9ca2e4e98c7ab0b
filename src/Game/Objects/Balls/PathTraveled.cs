namespace Rollendra.Game.Objects;

/// <summary>Remembers where its object was in the last seconds.</summary>
public sealed class PathTraveled : Component
{
    [Stored] private int length = 20;
    [Stored] private float interval = 0.25f;
    private CircularBuffer<Vector3> points = new(1);
    private double lastTime;

    /// <summary>How many positions are kept, at least one.</summary>
    public int Length
    {
        get => length;
        set
        {
            length = value;
            ResetPath();
        }
    }

    /// <summary>Seconds of game time from one position to the next.</summary>
    public float Interval
    {
        get => interval;
        set
        {
            interval = value;
            ResetPath();
        }
    }

    /// <summary>Oldest first, and the current position last. The oldest stored point is left out.</summary>
    public Vector3[] Points => [.. points.Skip(1), Transform.Position];

    protected override void Awake() => ResetPath();

    public void ResetPath() => points = new CircularBuffer<Vector3>(Math.Max(length, 1));

    protected override void Update()
    {
        if (lastTime + interval >= Clock.Time) return;
        points.Add(Transform.Position);
        lastTime = Clock.Time;
    }
}
