namespace Rollendra.Game.Core;

/// <summary>Moves its object along waypoints with increasing speed, and stops at the last one.</summary>
public sealed class MoveOnPath : Component
{
    [Stored] private Transform[] path = [];
    [Stored] private float speed;
    [Stored] private float acceleration;
    private int index;
    private bool finished;

    /// <summary>Raised when the object reaches the last waypoint.</summary>
    public event Action? OnPathFinished;

    public Transform[] Path { get => path; set => path = value; }

    /// <summary>Current speed in units per second.</summary>
    public float Speed { get => speed; set => speed = value; }

    /// <summary>Relative increase of the speed per second, such as 0.1 for 10 %.</summary>
    public float Acceleration { get => acceleration; set => acceleration = value; }

    protected override void Update()
    {
        if (finished) return;
        speed *= 1 + acceleration * Clock.Delta;
        Move(Clock.Delta * speed);
    }

    /// <summary>Moves the object along the path by a distance, which can be longer than a segment.</summary>
    private void Move(float distance)
    {
        while (distance > 0)
        {
            var position = Transform.Position;
            var target = path[index].Position;
            var distanceToTarget = Vector3.Distance(position, target);
            if (distance <= distanceToTarget)
            {
                // Up to the second waypoint, aim from the object, which can start anywhere. After that, follow the direction of the
                // segment, which has no rounding errors from earlier frames.
                var segmentStart = index >= 2 ? path[index - 1].Position : position;
                Transform.Position = position + (target - segmentStart).Normalized * distance;
                return;
            }

            Transform.Position = target;
            distance -= distanceToTarget;
            index++;
            if (index < path.Length) continue;

            finished = true;
            OnPathFinished?.Invoke();
            return;
        }
    }
}
