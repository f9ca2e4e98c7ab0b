using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Tests.Play;

/// <summary>
/// Rolls a ball along points that lie beside a level, as a steady player would: it brakes before bends, waits where it is told to, and
/// after a fall goes on from where it came back.
/// </summary>
public sealed class Pilot : Controller
{
    /// <summary>Sideways and braking, in units a second squared: a little less than what a ball can do.</summary>
    private const float Grip = 9;

    /// <summary>How far the ball may be from its way until it is looked for elsewhere, as after a teleport.</summary>
    private const float Lost = 4;

    private readonly Queue<Stop> stops = [];
    private Route route = null!;
    private float[] limits = [];
    private float at;

    /// <summary>A place to stay at until something has happened, such as a lift being up.</summary>
    public sealed record Stop(Vector2 Place, Func<GameEntity, bool> Until);

    /// <summary>The highest speed it dares to steer for; what pushes the ball may make it faster.</summary>
    public float TopSpeed { get; set; } = 12;

    /// <summary>Takes the ball from whoever steers it.</summary>
    /// <param name="points">From the start to the goal, as x and z.</param>
    public static Pilot Take(GameEntity ball, IEnumerable<Vector2> points, params Stop[] stops)
    {
        if (ball.GetComponent<HumanController>() is { } human) human.Enabled = false;
        var pilot = ball.SceneObject.AddComponent<Pilot>();
        pilot.route = new Route(points);
        pilot.limits = pilot.route.SafeSpeeds(Grip);
        foreach (var stop in stops) pilot.stops.Enqueue(stop);
        ball.OnEntityRevived += () => pilot.at = pilot.route.Nearest(pilot.Place, 0, pilot.route.Length);
        return pilot;
    }

    private Vector2 Place => new(Transform.Position.x, Transform.Position.z);

    protected override void Update()
    {
        var speed = new Vector2(rb.Velocity.x, rb.Velocity.z);
        var wanted = Waiting() is { } place ? (place - Place) * 2 : AlongRoute(speed.Length);
        var push = (wanted - speed) / 0.9f;
        if (push.Length > 1) push = push.Normalized;
        ball.Direction = new Vector3(push.x, 0, push.y);
    }

    private Vector2? Waiting()
    {
        if (!stops.TryPeek(out var stop) || (stop.Place - Place).Length > 1.5f) return null;
        if (!stop.Until(GetComponent<GameEntity>()!)) return stop.Place;
        stops.Dequeue();
        return null;
    }

    private Vector2 AlongRoute(float speed)
    {
        at = route.Nearest(Place, at - 1, at + 4);
        if ((route[at] - Place).Length > Lost) at = route.Nearest(Place, at, route.Length);
        var way = (route[at + 0.6f + speed * 0.16f] - Place).Normalized;
        return way * MathF.Min(limits[route.IndexOf(at + speed * 0.05f)], MathF.Max(speed, TopSpeed));
    }
}
