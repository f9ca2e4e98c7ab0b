namespace Rollendra.Game.Objects;

/// <summary>Records the positions of its object during the last seconds.</summary>
public sealed class PathTraveled : Component
{
    [Stored] private int length = 20;
    [Stored] private float interval = 0.25f;
    private CircularBuffer<Vector3> points = new(1);
    private double lastTime;

    /// <summary>Number of recorded positions; at least one.</summary>
    public int Length
    {
        get => length;
        set
        {
            length = value;
            ResetPath();
        }
    }

    /// <summary>Time between two recorded positions, in seconds of game time.</summary>
    public float Interval
    {
        get => interval;
        set
        {
            interval = value;
            ResetPath();
        }
    }

    /// <summary>The recorded positions without the oldest, followed by the current position.</summary>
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
