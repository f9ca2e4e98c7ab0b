using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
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

    private readonly List<(Stop Stop, float At)> stops = [];
    private Route route = null!;
    private float[] limits = [];
    private float at;
    private int nextStop;

    /// <summary>Where the ground of the present stop was when the ball came to it.</summary>
    private Vector2? boarded;

    /// <summary>A place to stay at until something has happened, such as a lift being up.</summary>
    /// <param name="On">Carries the place along.</param>
    public sealed record Stop(Vector2 Place, Func<GameEntity, bool> Until, Transform? On = null);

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
        pilot.stops.AddRange(stops.Select(stop => (stop, pilot.route.Nearest(stop.Place, 0, pilot.route.Length))));
        ball.OnEntityRevived += pilot.BeginAgain;
        return pilot;
    }

    private Vector2 Place => PlaceOf(Transform);

    private static Vector2 PlaceOf(Transform thing) => new(thing.Position.x, thing.Position.z);

    protected override void Update()
    {
        var speed = new Vector2(rb.Velocity.x, rb.Velocity.z);
        var wanted = Waiting() is { } place ? (place - Place) * 2 : AlongRoute(speed.Length);
        var push = (wanted - speed) / 0.9f;
        if (push.Length > 1) push = push.Normalized;
        ball.Direction = new Vector3(push.x, 0, push.y);
    }

    private void BeginAgain()
    {
        at = route.Nearest(Place, 0, route.Length);
        boarded = null;
        nextStop = stops.FindIndex(stop => stop.At >= at) is >= 0 and var next ? next : stops.Count;
    }

    private Vector2? Waiting()
    {
        if (nextStop == stops.Count) return null;
        var stop = stops[nextStop].Stop;
        if (boarded is null && (stop.Place - Place).Length > 1) return null;

        var ground = stop.On is { } raft ? PlaceOf(raft) : Vector2.Zero;
        boarded ??= ground;
        if (!stop.Until(GetComponent<GameEntity>()!)) return stop.Place + ground - boarded;
        boarded = null;
        nextStop++;
        return null;
    }

    private Vector2 AlongRoute(float speed)
    {
        at = route.Nearest(Place, at - 1, at + 4);
        if ((route[at] - Place).Length > Lost) at = route.Nearest(Place, at, route.Length);
        var way = (route[at + 0.6f + speed * 0.16f] - Place).Normalized;
        return way * MathF.Min(MathF.Min(limits[route.IndexOf(at + speed * 0.05f)], SpeedBeforeStop()), MathF.Max(speed, TopSpeed));
    }

    private float SpeedBeforeStop() =>
        nextStop == stops.Count ? float.PositiveInfinity : 1 + MathF.Sqrt(1.4f * Grip * MathF.Max(stops[nextStop].At - at - 0.5f, 0));
}
