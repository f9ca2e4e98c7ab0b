using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Tests.Play;

/// <summary>
/// Steers a ball along given points like a steady player: it brakes before bends, waits where it's told to, and after a fall goes on from
/// where the ball came back.
/// </summary>
public sealed class Pilot : Controller
{
    /// <summary>The acceleration for bends and braking, in units per second squared: a little less than what a ball can do.</summary>
    private const float Grip = 9;

    /// <summary>If the ball is farther from its route, as after a teleport, the pilot looks for it along the rest of the route.</summary>
    private const float LostDistance = 4;

    private readonly List<(Stop Stop, float At)> stops = [];
    private Route route = null!;
    private float[] speedLimits = [];
    private float distance;
    private int nextStop;

    /// <summary>Where the object under the current stop was when the ball arrived there, or null if the ball isn't waiting.</summary>
    private Vector2? carrierAtArrival;

    /// <summary>A place at which to wait until something has happened, such as a lift being up.</summary>
    /// <param name="On">The object that carries the place along, if any.</param>
    public sealed record Stop(Vector2 Place, Func<GameEntity, bool> Until, Transform? On = null);

    /// <summary>The speed limit for steering. Something that pushes the ball may still make it faster.</summary>
    public float TopSpeed { get; set; } = 12;

    /// <summary>Takes the ball from whoever steers it.</summary>
    /// <param name="points">From the start to the goal, as x and z.</param>
    public static Pilot Take(GameEntity ball, IEnumerable<Vector2> points, params Stop[] stops)
    {
        if (ball.GetComponent<HumanController>() is { } human) human.Enabled = false;
        var pilot = ball.SceneObject.AddComponent<Pilot>();
        pilot.route = new Route(points);
        pilot.speedLimits = pilot.route.SafeSpeeds(Grip);
        pilot.stops.AddRange(stops.Select(stop => (stop, pilot.route.Nearest(stop.Place, 0, pilot.route.Length))));
        ball.OnEntityRevived += pilot.BeginAgain;
        return pilot;
    }

    private Vector2 Position => PositionOf(Transform);

    private static Vector2 PositionOf(Transform thing) => new(thing.Position.x, thing.Position.z);

    protected override void Update()
    {
        var speed = new Vector2(rb.Velocity.x, rb.Velocity.z);
        var wantedSpeed = UpdateWait() is { } position ? (position - Position) * 2 : AlongRoute(speed.Length);
        var push = (wantedSpeed - speed) / 0.9f;
        if (push.Length > 1) push = push.Normalized;
        ball.Direction = new Vector3(push.x, 0, push.y);
    }

    private void BeginAgain()
    {
        distance = route.Nearest(Position, 0, route.Length);
        carrierAtArrival = null;
        nextStop = stops.FindIndex(stop => stop.At >= distance) is >= 0 and var next ? next : stops.Count;
    }

    /// <summary>Begins or ends a wait. Returns where the ball should stay, or null if it needn't wait.</summary>
    private Vector2? UpdateWait()
    {
        if (nextStop == stops.Count) return null;
        var stop = stops[nextStop].Stop;
        var isWaiting = carrierAtArrival is not null;
        if (!isWaiting && (stop.Place - Position).Length > 1) return null;

        var carrier = stop.On is { } transform ? PositionOf(transform) : Vector2.Zero;
        carrierAtArrival ??= carrier;
        if (!stop.Until(GetComponent<GameEntity>()!)) return stop.Place + carrier - carrierAtArrival;
        carrierAtArrival = null;
        nextStop++;
        return null;
    }

    /// <summary>The speed with which the ball should follow the route.</summary>
    private Vector2 AlongRoute(float speed)
    {
        distance = route.Nearest(Position, distance - 1, distance + 4);
        if ((route[distance] - Position).Length > LostDistance) distance = route.Nearest(Position, distance, route.Length);
        var direction = (route[distance + 0.6f + speed * 0.16f] - Position).Normalized;
        var bendLimit = speedLimits[route.IndexOf(distance + speed * 0.05f)];
        return direction * MathF.Min(MathF.Min(bendLimit, SpeedBeforeStop()), MathF.Max(speed, TopSpeed));
    }

    private float SpeedBeforeStop() =>
        nextStop == stops.Count ? float.PositiveInfinity : 1 + MathF.Sqrt(1.4f * Grip * MathF.Max(stops[nextStop].At - distance - 0.5f, 0));
}
