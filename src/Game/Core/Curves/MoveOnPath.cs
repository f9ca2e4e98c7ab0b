namespace Rollendra.Game.Core;

/// <summary>Moves its object from waypoint to waypoint, faster and faster, and stops at the last one.</summary>
public sealed class MoveOnPath : Component
{
    [Stored] private Transform[] path = [];
    [Stored] private float speed;
    [Stored] private float acceleration;
    private int index;
    private bool finished;

    /// <summary>Raised once, at the last waypoint.</summary>
    public event Action? OnPathFinished;

    public Transform[] Path { get => path; set => path = value; }

    /// <summary>The current speed, in units per second.</summary>
    public float Speed { get => speed; set => speed = value; }

    /// <summary>The fraction by which the speed grows per second.</summary>
    public float Acceleration { get => acceleration; set => acceleration = value; }

    protected override void Update()
    {
        if (finished) return;
        speed *= 1 + acceleration * Clock.Delta;
        Move(Clock.Delta * speed);
    }

    /// <summary>Moves the object along the path by a distance, which may take it past several waypoints.</summary>
    private void Move(float step)
    {
        while (step > 0)
        {
            var position = Transform.Position;
            var target = path[index].Position;
            var distance = Vector3.Distance(position, target);
            if (step <= distance)
            {
                // Until the second waypoint the object heads straight for its target. From then on it keeps to the direction of the path.
                var segmentStart = index >= 2 ? path[index - 1].Position : position;
                Transform.Position = position + (target - segmentStart).Normalized * step;
                return;
            }

            Transform.Position = target;
            step -= distance;
            index++;
            if (index < path.Length) continue;

            finished = true;
            OnPathFinished?.Invoke();
            return;
        }
    }
}
