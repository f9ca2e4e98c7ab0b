using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;

namespace Rollendra.Game.Tests.Play;

/// <summary>
/// Simulates a human player with four keys: it steers in eight directions, sees only a part of the track ahead, reacts late, waits for the
/// right moment to pass machines, and plays differently with each seed.
/// </summary>
public sealed class StandIn : Controller
{
    /// <summary>How far ahead the camera shows the track.</summary>
    private const float Sight = 12;

    private const float TopSpeed = 12;

    /// <summary>The fraction of the missing speed that a key adds per second.</summary>
    private const float Pickup = 1.6f;

    /// <summary>For how many seconds it presses a key to keep a waiting ball in its place.</summary>
    private const float Tap = 0.08f;

    /// <summary>The least speed that it wants while it stands. With less, it would press no key and stay in a sharp corner.</summary>
    private const float Crawl = 3;

    /// <summary>A ball that moves farther than this in one frame was teleported.</summary>
    private const float Teleported = 3;

    /// <summary>Within this distance of a place at which to wait, it has arrived.</summary>
    private const float Near = 0.6f;

    private static readonly Vector2[] keys =
        [Vector2.Zero, .. Enumerable.Range(0, 8).Select(i => new Vector2(MathF.Cos(i * MathF.PI / 4), MathF.Sin(i * MathF.PI / 4)))];

    private readonly Queue<(Vector2 Place, Vector2 Speed, Vector2 Key)> past = [];
    private Skill skill = null!;
    private Route route = null!;
    private SeededRandom chance = null!;
    private float[] limits = [];
    private (Line.Wait Wait, float At)[] waits = [];
    private (Line.Pace Pace, float At)[] paces = [];
    private int nextWait;
    private Berth? berth;
    private Vector2 key;
    private float at;
    private float untilNext;
    private float aim;
    private float floorHeight;
    private float standing;
    private float backingOff;

    /// <param name="Reaction">The reaction time in seconds.</param>
    /// <param name="Courage">The fraction that it dares to use of the possible speed, and of the grip in bends.</param>
    /// <param name="Scatter">How badly it aims, in degrees.</param>
    public sealed record Skill(string Name, float Reaction, float Courage, float Scatter, bool Fast)
    {
        public static readonly Skill Beginner = new("beginner", 0.4f, 0.37f, 15, false);
        public static readonly Skill Average = new("average", 0.25f, 0.55f, 8, false);
        public static readonly Skill Good = new("good", 0.12f, 1, 2, true);
    }

    /// <summary>Where it waits, on ground that may move.</summary>
    private sealed class Berth(Vector2 place, Transform ground)
    {
        private Vector2 groundWas = PlaceOf(ground);

        public Vector2 Place { get; private set; } = place;
        public Vector2 Speed { get; private set; }

        public void Follow()
        {
            var moved = PlaceOf(ground) - groundWas;
            groundWas += moved;
            Place += moved;
            Speed = moved / Clock.Delta;
        }
    }

    /// <summary>Takes the ball from whoever steers it.</summary>
    public static StandIn Take(GameEntity ball, Skill skill, Lines lines, int seed)
    {
        if (ball.GetComponent<HumanController>() is { } human) human.Enabled = false;
        var player = ball.SceneObject.AddComponent<StandIn>();
        player.skill = skill;
        player.chance = new SeededRandom(seed);

        // If it takes over on a wall, it hasn't seen the height of the floor beside the wall yet.
        player.floorHeight = ball.GetComponent<CheckpointManager>()?.LastValidPosition.y ?? 0;
        player.Learn(skill.Fast ? lines.Fast : lines.Safe);
        ball.OnEntityRevived += player.BeginAnew;
        return player;
    }

    private void Learn(Line line)
    {
        route = new Route(line.Way);
        limits = route.SafeSpeeds(Grip, Sight);
        waits = [.. line.Waits.Select(wait => (wait, Along(wait.X, wait.Z))).OrderBy(wait => wait.Item2)];
        paces = [.. line.Paces.Select(pace => (pace, Along(pace.X, pace.Z)))];

        float Along(float x, float z) => route.Nearest(new Vector2(x, z), 0, route.Length);
    }

    private float Grip => Pickup * TopSpeed * 0.7f * skill.Courage;

    /// <summary>Towards the wall on which the ball rolls; zero on a floor.</summary>
    private Vector2 Wall => GetComponent<Gravity>()!.Direction is { y: > -0.5f } down ? new Vector2(down.x, down.z) : Vector2.Zero;

    /// <summary>The ball's place as x and z. Walls count as if they were folded down beside the lane, also in the stored lines.</summary>
    private Vector2 Place => PlaceOf(Transform) + Wall * (Transform.Position.y - floorHeight);

    private static float LevelTime => GameManager.Instance!.Time;

    private static Vector2 PlaceOf(Transform thing) => new(thing.Position.x, thing.Position.z);

    private void BeginAnew()
    {
        past.Clear();
        key = Vector2.Zero;
        untilNext = skill.Reaction;
        at = route.Nearest(Place, 0, route.Length);
        WaitAnew();
    }

    private void WaitAnew()
    {
        berth = null;
        nextWait = waits.Count(wait => wait.At < at - 2 * Near);
    }

    protected override void Update()
    {
        if (Wall == Vector2.Zero) floorHeight = Transform.Position.y;
        if (past.Count > 0 && (past.Last().Place - Place).Length > Teleported) BeginAnew();
        past.Enqueue((Place, new Vector2(rb.Velocity.x, rb.Velocity.z) + Wall * rb.Velocity.y, key));
        while (past.Count > 1 + skill.Reaction / Clock.Delta) past.Dequeue();
        untilNext -= Clock.Delta;
        backingOff -= Clock.Delta;
        standing = rb.Velocity.Length < 0.3f && berth is null ? standing + Clock.Delta : 0;
        MindTheBeat();
        if (untilNext <= 0) Decide();
        ball.Direction = Wall == Vector2.Zero ? new Vector3(key.x, 0, key.y) : GetComponent<HumanController>()!.ToWorldDirection(KeyOnWall);
    }

    /// <summary>On a wall, the key "up" makes the ball climb, and the keys to the side push less than on a floor.</summary>
    private Vector2 KeyOnWall => Wall.x < -0.5f ? new Vector2(key.y, -key.x) : key;

    private void MindTheBeat()
    {
        berth?.Follow();
        if (nextWait == waits.Length) return;

        var (wait, waitAt) = waits[nextWait];
        var here = route.Nearest(Place, at - 5, at + 2);
        if (berth is null && here < waitAt - Near) return;

        // If the ball was pushed far past the place, it doesn't go back there.
        if (wait.IsOver(LevelTime) || berth is null && here > waitAt + 3)
        {
            if (berth is not null) at = route.Nearest(Place, waitAt - 2, waitAt + 2 + (berth.Place - route[waitAt]).Length);
            berth = null;
            nextWait++;
        }
        else if (berth is null && ball.GroundedObject is { } ground)
        {
            berth = new Berth(new Vector2(wait.X, wait.Z), ground.Transform);
        }
    }

    private void Stay(Berth where)
    {
        untilNext = Tap;
        var speed = past.Last().Speed - where.Speed;
        var wanted = (where.Place - Place) * 2.5f;
        key = keys.MinBy(option => (After(speed, option, Tap) - wanted).LengthSquared);
    }

    private void Decide()
    {
        if (berth is not null)
        {
            Stay(berth);
            return;
        }

        untilNext = skill.Reaction * chance.Range(0.3f, 0.7f);
        aim = aim / 2 + (chance.NextFloat() + chance.NextFloat() - 1) * skill.Scatter;

        var (place, speed) = Expect();
        at = route.Nearest(place, at - 1, at + 4);
        if ((route[at] - place).Length > 4)
        {
            at = route.Nearest(place, 0, route.Length);
            WaitAnew();
        }

        // If the ball leans against a wall and gets nowhere, it goes back a little and tries again.
        if (standing > 1)
        {
            standing = 0;
            backingOff = 0.7f;
        }

        var ahead = backingOff > 0 ? -5 : 0.8f + speed.Length * 0.25f;
        var pace = MathF.Max(MathF.Min(SpeedFor(at), SpeedBeforeWait(speed.Length)), standing > 0 ? Crawl : 0);
        var wanted = Turn((route[at + ahead] - place).Normalized * pace, aim);
        key = keys.MinBy(option => (After(speed, option, 0.25f) - wanted).LengthSquared);
    }

    /// <summary>The ball's present state as the player guesses it from what was seen a moment ago and the keys pressed since.</summary>
    private (Vector2 Place, Vector2 Speed) Expect()
    {
        var (place, speed, _) = past.Peek();
        foreach (var moment in past)
        {
            speed = After(speed, moment.Key, Clock.Delta);
            place += speed * Clock.Delta;
        }

        return (place, speed);
    }

    private static Vector2 After(Vector2 speed, Vector2 key, float seconds) => speed + (key * TopSpeed - speed) * (Pickup * seconds);

    /// <summary>Slow enough for the bends ahead.</summary>
    private float SpeedFor(float place)
    {
        foreach (var (pace, from) in paces)
            if (place >= from && place <= from + pace.Length) return pace.Speed;
        return MathF.Min(limits[route.IndexOf(place)], TopSpeed * skill.Courage);
    }

    /// <summary>Doesn't brake if the ball will arrive at the right moment anyway.</summary>
    private float SpeedBeforeWait(float speed)
    {
        if (nextWait == waits.Length) return float.PositiveInfinity;
        var (wait, waitAt) = waits[nextWait];
        var left = MathF.Max(waitAt - at, 0);
        if (wait.IsOver(LevelTime + left / MathF.Max(speed, 2))) return float.PositiveInfinity;
        return 2 + MathF.Sqrt(Grip * MathF.Max(left - Near - speed * 0.2f, 0));
    }

    private static Vector2 Turn(Vector2 way, float degrees)
    {
        var (sin, cos) = MathF.SinCos(degrees * MathF.PI / 180);
        return new Vector2(way.x * cos - way.y * sin, way.x * sin + way.y * cos);
    }
}
