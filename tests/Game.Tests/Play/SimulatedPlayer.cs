using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Objects;
using Rollendra.Game.Race;

namespace Rollendra.Game.Tests.Play;

/// <summary>
/// Simulates a human player with four keys: it steers in eight directions, sees only a part of the track ahead, reacts late, waits for the
/// right moment to pass machines, and plays differently with each seed. All positions are given as x and z.
/// </summary>
public sealed class SimulatedPlayer : Controller
{
    /// <summary>How far ahead the camera shows the track.</summary>
    private const float SightDistance = 12;

    private const float TopSpeed = 12;

    /// <summary>A key changes the speed by this times the difference to the top speed, per second.</summary>
    private const float Acceleration = 1.6f;

    /// <summary>For how many seconds it presses a key to keep a waiting ball in its place.</summary>
    private const float TapLength = 0.08f;

    /// <summary>From a standstill, it aims for at least this speed. For less it would press no key.</summary>
    private const float SpeedFromStandstill = 3;

    /// <summary>A ball that moves farther than this in one frame was teleported.</summary>
    private const float TeleportDistance = 3;

    /// <summary>At this distance from its route, the ball is looked for along all of it.</summary>
    private const float LostDistance = 4;

    /// <summary>Within this distance of a place at which to wait, it has arrived.</summary>
    private const float ArrivalDistance = 0.6f;

    /// <summary>No key, and the eight directions that four keys can give.</summary>
    private static readonly Vector2[] keys =
        [Vector2.Zero, .. Enumerable.Range(0, 8).Select(i => new Vector2(MathF.Cos(i * MathF.PI / 4), MathF.Sin(i * MathF.PI / 4)))];

    /// <summary>What happened during the last reaction time. The player has seen only the oldest entry.</summary>
    private readonly Queue<(Vector2 Position, Vector2 Speed, Vector2 Key)> past = [];

    private Skill skill = null!;
    private SeededRandom random = null!;

    private Route route = null!;
    private float[] speedLimits = [];
    private (Line.Wait Wait, float Distance)[] waits = [];
    private (Line.Pace Pace, float Distance)[] paces = [];

    /// <summary>How far along the route the ball is.</summary>
    private float distance;
    private int nextWait;

    /// <summary>Null unless the ball is waiting.</summary>
    private WaitingSpot? waitingSpot;

    /// <summary>The direction of the pressed keys.</summary>
    private Vector2 key;
    private float secondsToDecision;

    /// <summary>By how many degrees it steers past its aim.</summary>
    private float aimError;
    private float floorHeight;
    private float secondsStanding;
    private float secondsToBackOff;

    /// <param name="Reaction">The reaction time in seconds.</param>
    /// <param name="Courage">The fraction that it dares to use of the possible speed, and of the grip in bends.</param>
    /// <param name="Scatter">How badly it aims, in degrees.</param>
    /// <param name="Fast">Whether it takes the short cuts.</param>
    public sealed record Skill(string Name, float Reaction, float Courage, float Scatter, bool Fast)
    {
        public static readonly Skill Beginner = new("beginner", 0.4f, 0.37f, 15, false);
        public static readonly Skill Average = new("average", 0.25f, 0.55f, 8, false);
        public static readonly Skill Good = new("good", 0.12f, 1, 2, true);
    }

    /// <summary>Where the ball waits. If the ground moves, the spot moves along.</summary>
    private sealed class WaitingSpot(Vector2 position, Transform ground)
    {
        private Vector2 groundPosition = PositionOf(ground);

        public Vector2 Position { get; private set; } = position;
        public Vector2 Speed { get; private set; }

        public void FollowGround()
        {
            var movement = PositionOf(ground) - groundPosition;
            groundPosition += movement;
            Position += movement;
            Speed = movement / Clock.Delta;
        }
    }

    /// <summary>Takes the ball from whoever steers it.</summary>
    public static SimulatedPlayer Take(GameEntity ball, Skill skill, Lines lines, int seed)
    {
        if (ball.GetComponent<HumanController>() is { } human) human.Enabled = false;
        var player = ball.SceneObject.AddComponent<SimulatedPlayer>();
        player.skill = skill;
        player.random = new SeededRandom(seed);

        // If it takes over on a wall, it hasn't seen the height of the floor beside the wall yet.
        player.floorHeight = ball.GetComponent<CheckpointManager>()?.LastValidPosition.y ?? 0;
        player.Learn(skill.Fast ? lines.Fast : lines.Safe);
        ball.OnEntityRevived += player.BeginAnew;
        return player;
    }

    private void Learn(Line line)
    {
        route = new Route(line.Way);
        speedLimits = route.SafeSpeeds(Grip, SightDistance);
        waits = [.. line.Waits.Select(wait => (wait, Distance: DistanceOf(wait.X, wait.Z))).OrderBy(wait => wait.Distance)];
        paces = [.. line.Paces.Select(pace => (pace, DistanceOf(pace.X, pace.Z)))];

        float DistanceOf(float x, float z) => route.Nearest(new Vector2(x, z), 0, route.Length);
    }

    /// <summary>The acceleration that it dares to use in bends and for braking.</summary>
    private float Grip => Acceleration * TopSpeed * 0.7f * skill.Courage;

    private bool IsOnWall => Wall != Vector2.Zero;

    /// <summary>Towards the wall on which the ball rolls; zero on a floor.</summary>
    private Vector2 Wall => GetComponent<Gravity>()!.Direction is { y: > -0.5f } down ? new Vector2(down.x, down.z) : Vector2.Zero;

    /// <summary>The ball's position. Walls count as if they were folded down beside the lane, also in the stored lines.</summary>
    private Vector2 Position => PositionOf(Transform) + Wall * (Transform.Position.y - floorHeight);

    private static float LevelTime => GameManager.Instance!.Time;

    private static Vector2 PositionOf(Transform thing) => new(thing.Position.x, thing.Position.z);

    /// <summary>Looks for the ball along the whole route, after it has come back or was teleported.</summary>
    private void BeginAnew()
    {
        past.Clear();
        key = Vector2.Zero;
        secondsToDecision = skill.Reaction;
        distance = route.Nearest(Position, 0, route.Length);
        FindNextWait();
    }

    private void FindNextWait()
    {
        waitingSpot = null;
        nextWait = waits.Count(wait => wait.Distance < distance - 2 * ArrivalDistance);
    }

    protected override void Update()
    {
        if (!IsOnWall) floorHeight = Transform.Position.y;
        if (past.Count > 0 && (past.Last().Position - Position).Length > TeleportDistance) BeginAnew();

        // On a wall, climbing counts as speed away from the lane.
        var speed = new Vector2(rb.Velocity.x, rb.Velocity.z) + Wall * rb.Velocity.y;
        past.Enqueue((Position, speed, key));
        while (past.Count > 1 + skill.Reaction / Clock.Delta) past.Dequeue();

        secondsToDecision -= Clock.Delta;
        secondsToBackOff -= Clock.Delta;
        var isStuck = rb.Velocity.Length < 0.3f && waitingSpot is null;
        secondsStanding = isStuck ? secondsStanding + Clock.Delta : 0;

        BeginOrEndWait();
        if (secondsToDecision <= 0) Decide();
        ball.Direction = IsOnWall ? GetComponent<HumanController>()!.ToWorldDirection(KeyOnWall) : new Vector3(key.x, 0, key.y);
    }

    /// <summary>The key "up" makes the ball climb. On a wall to the left, the keys are therefore turned by 90 degrees.</summary>
    private Vector2 KeyOnWall => Wall.x < -0.5f ? new Vector2(key.y, -key.x) : key;

    /// <summary>Begins to wait where the line says so, and goes on as soon as the machine ahead is in the right position.</summary>
    private void BeginOrEndWait()
    {
        waitingSpot?.FollowGround();
        if (nextWait == waits.Length) return;

        // The route may pass the same position twice, so only a part of it counts.
        var (wait, waitDistance) = waits[nextWait];
        var ballDistance = route.Nearest(Position, distance - 5, distance + 2);
        var isWaiting = waitingSpot is not null;
        if (!isWaiting && ballDistance < waitDistance - ArrivalDistance) return;

        // If the ball was pushed far past the place, it doesn't go back there.
        var isPushedPast = !isWaiting && ballDistance > waitDistance + 3;
        if (wait.IsOver(LevelTime) || isPushedPast)
        {
            if (waitingSpot is not null)
            {
                // The ball is near the place, or as far beyond it as a ferry has carried it.
                var carriedByFerry = (waitingSpot.Position - route[waitDistance]).Length;
                distance = route.Nearest(Position, waitDistance - 2, waitDistance + 2 + carriedByFerry);
            }

            waitingSpot = null;
            nextWait++;
        }
        else if (!isWaiting && ball.GroundedObject is { } ground)
        {
            waitingSpot = new WaitingSpot(new Vector2(wait.X, wait.Z), ground.Transform);
        }
    }

    /// <summary>Keeps the ball where it waits, with short taps on the keys.</summary>
    private void StayAt(WaitingSpot spot)
    {
        secondsToDecision = TapLength;
        var speed = past.Last().Speed - spot.Speed;
        var wantedSpeed = (spot.Position - Position) * 2.5f;
        key = keys.MinBy(option => (SpeedAfter(speed, option, TapLength) - wantedSpeed).LengthSquared);
    }

    /// <summary>Chooses the keys that will be pressed until the next decision.</summary>
    private void Decide()
    {
        if (waitingSpot is not null)
        {
            StayAt(waitingSpot);
            return;
        }

        secondsToDecision = skill.Reaction * random.Range(0.3f, 0.7f);
        aimError = aimError / 2 + (random.NextFloat() + random.NextFloat() - 1) * skill.Scatter;

        var (position, speed) = GuessPresent();
        distance = route.Nearest(position, distance - 1, distance + 4);
        var isOffRoute = (route[distance] - position).Length > LostDistance;
        if (isOffRoute)
        {
            distance = route.Nearest(position, 0, route.Length);
            FindNextWait();
        }

        // If the ball leans against a wall and gets nowhere, it goes back a little and tries again.
        if (secondsStanding > 1)
        {
            secondsStanding = 0;
            secondsToBackOff = 0.7f;
        }

        // It aims at a point of the route: the faster it rolls, the farther ahead. To back off, it aims at a point behind it.
        const float secondsAhead = 0.25f;
        var aimDistance = secondsToBackOff > 0 ? -5 : 0.8f + speed.Length * secondsAhead;
        var pace = MathF.Min(SpeedFor(distance), SpeedBeforeWait(speed.Length));
        if (secondsStanding > 0) pace = MathF.Max(pace, SpeedFromStandstill);
        var wantedSpeed = Rotate((route[distance + aimDistance] - position).Normalized * pace, aimError);
        key = keys.MinBy(option => (SpeedAfter(speed, option, secondsAhead) - wantedSpeed).LengthSquared);
    }

    /// <summary>The ball's present state as the player guesses it from what was seen a moment ago and the keys pressed since.</summary>
    private (Vector2 Position, Vector2 Speed) GuessPresent()
    {
        var (position, speed, _) = past.Peek();
        foreach (var moment in past)
        {
            speed = SpeedAfter(speed, moment.Key, Clock.Delta);
            position += speed * Clock.Delta;
        }

        return (position, speed);
    }

    private static Vector2 SpeedAfter(Vector2 speed, Vector2 key, float seconds) =>
        speed + (key * TopSpeed - speed) * (Acceleration * seconds);

    /// <summary>The speed that suits a point of the route: slow enough for the bends ahead.</summary>
    private float SpeedFor(float distance)
    {
        foreach (var (pace, start) in paces)
            if (distance >= start && distance <= start + pace.Length) return pace.Speed;
        return MathF.Min(speedLimits[route.IndexOf(distance)], TopSpeed * skill.Courage);
    }

    /// <summary>
    /// The speed from which it can still stop at the next wait. It doesn't brake if it will arrive at the right moment anyway.
    /// </summary>
    private float SpeedBeforeWait(float speed)
    {
        if (nextWait == waits.Length) return float.PositiveInfinity;
        var (wait, waitDistance) = waits[nextWait];
        var remaining = MathF.Max(waitDistance - distance, 0);
        if (wait.IsOver(LevelTime + remaining / MathF.Max(speed, 2))) return float.PositiveInfinity;
        return 2 + MathF.Sqrt(Grip * MathF.Max(remaining - ArrivalDistance - speed * 0.2f, 0));
    }

    private static Vector2 Rotate(Vector2 vector, float degrees)
    {
        var (sin, cos) = MathF.SinCos(degrees * MathF.PI / 180);
        return new Vector2(vector.x * cos - vector.y * sin, vector.x * sin + vector.y * cos);
    }
}
