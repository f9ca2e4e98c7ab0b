using Rollendra.Game.Race;

namespace Rollendra.Game.Objects;

/// <summary>Measures how close the nearest ball is to a block, seen from above: 0 is far and 1 is near. Updated in every frame.</summary>
public sealed class Proximity : Component
{
    private GameManager? game;

    /// <summary>The offset from the block's origin to the middle of its visible parts.</summary>
    private Vector3 centerOffset;

    /// <summary>The closeness is 1 up to this distance.</summary>
    [field: Stored] public float RangeMin { get; set; }

    /// <summary>The closeness is 0 from this distance on.</summary>
    [field: Stored] public float RangeMax { get; set; }

    public event Action<float>? OnProximity;
    public event Action? InProximity;
    public event Action? OutOfProximity;

    public static Component Add(SceneObject block)
    {
        var sensor = block.AddComponent<Proximity>();
        block.AddComponent<ProximityFragment>().Proximity = sensor;
        return sensor;
    }

    protected override void Start()
    {
        game = GameManager.Instance;
        var shown = SceneObject.GetCompositeBoundingBounds();
        if (shown.extents != Vector3.Zero) centerOffset = shown.center - Transform.Position;
    }

    protected override void Update()
    {
        var closeness = DistanceToNearestBall() is { } distance ? Closeness(distance) : 0;
        OnProximity?.Invoke(closeness);
        (closeness > 0 ? InProximity : OutOfProximity)?.Invoke();
    }

    /// <summary>Looks through the current players each time, because balls may join and leave a running level.</summary>
    private float? DistanceToNearestBall()
    {
        if (game?.GameplayManager?.Players is not { } players) return null;
        var center = Transform.Position + centerOffset;
        float? shortest = null;
        foreach (var ball in players)
        {
            if (!ball.IsAlive) continue;
            var distance = (ball.Transform.Position - center).SetY(0).Length;
            shortest = MathF.Min(shortest ?? float.MaxValue, distance);
        }

        return shortest;
    }

    private float Closeness(float distance)
    {
        if (RangeMax == RangeMin) return distance <= RangeMin ? 1 : 0;
        return 1 - (float)Math.Clamp(((double)distance - RangeMin) / ((double)RangeMax - RangeMin), 0, 1);
    }
}
