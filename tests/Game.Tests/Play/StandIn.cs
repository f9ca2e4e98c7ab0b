using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Tests.Play;

/// <summary>
/// Plays as people do, with four keys: it steers in eight directions, sees the track a little ahead, knows everything late, and never
/// plays twice the same.
/// </summary>
public sealed class StandIn : Controller
{
    /// <summary>How far ahead the camera shows the track.</summary>
    private const float Sight = 12;

    private const float TopSpeed = 12;

    /// <summary>The part of the missing speed that a key brings in a second.</summary>
    private const float Pickup = 1.6f;

    private static readonly Vector2[] keys =
        [Vector2.Zero, .. Enumerable.Range(0, 8).Select(i => new Vector2(MathF.Cos(i * MathF.PI / 4), MathF.Sin(i * MathF.PI / 4)))];

    private readonly Queue<(Vector2 Place, Vector2 Speed, Vector2 Key)> past = [];
    private Skill skill = null!;
    private Route route = null!;
    private SeededRandom chance = null!;
    private float[] limits = [];
    private Vector2 key;
    private float at;
    private float untilNext;
    private float aim;
    private float standing;
    private float backingOff;

    /// <param name="Reaction">Seconds from what happens to the key that answers it.</param>
    /// <param name="Courage">The share of the possible that it dares: speed, and grip in bends.</param>
    /// <param name="Scatter">How badly it aims, in degrees.</param>
    public sealed record Skill(string Name, float Reaction, float Courage, float Scatter, bool Fast)
    {
        public static readonly Skill Beginner = new("beginner", 0.4f, 0.37f, 15, false);
        public static readonly Skill Average = new("average", 0.25f, 0.55f, 8, false);
        public static readonly Skill Good = new("good", 0.12f, 1, 2, true);
    }

    /// <summary>Takes the ball from whoever steers it.</summary>
    public static StandIn Take(GameEntity ball, Skill skill, Lines lines, int seed)
    {
        if (ball.GetComponent<HumanController>() is { } human) human.Enabled = false;
        var player = ball.SceneObject.AddComponent<StandIn>();
        (player.skill, player.route, player.chance) = (skill, new Route(skill.Fast ? lines.Fast : lines.Safe), new SeededRandom(seed));
        player.limits = player.route.SafeSpeeds(Pickup * TopSpeed * 0.7f * skill.Courage, Sight);
        ball.OnEntityRevived += player.BeginAnew;
        return player;
    }

    private Vector2 Place => new(Transform.Position.x, Transform.Position.z);

    private void BeginAnew()
    {
        past.Clear();
        (key, untilNext) = (Vector2.Zero, skill.Reaction);
        at = route.Nearest(Place, 0, route.Length);
    }

    protected override void Update()
    {
        past.Enqueue((Place, new Vector2(rb.Velocity.x, rb.Velocity.z), key));
        while (past.Count > 1 + skill.Reaction / Clock.Delta) past.Dequeue();
        untilNext -= Clock.Delta;
        backingOff -= Clock.Delta;
        standing = rb.Velocity.Length < 0.3f ? standing + Clock.Delta : 0;
        if (untilNext <= 0) Decide();
        ball.Direction = new Vector3(key.x, 0, key.y);
    }

    private void Decide()
    {
        untilNext = skill.Reaction * chance.Range(0.3f, 0.7f);
        aim = aim / 2 + (chance.NextFloat() + chance.NextFloat() - 1) * skill.Scatter;

        var (place, speed) = Expect();
        at = route.Nearest(place, at - 1, at + 4);
        if ((route[at] - place).Length > 4) at = route.Nearest(place, 0, route.Length);

        // Who leans against a wall and gets nowhere goes back a little and tries again.
        if (standing > 1) (standing, backingOff) = (0, 0.7f);
        var ahead = backingOff > 0 ? -5 : 0.8f + speed.Length * 0.25f;
        var wanted = Turn((route[at + ahead] - place).Normalized * SpeedFor(at), aim);
        key = keys.MinBy(option => (After(speed, option, 0.25f) - wanted).LengthSquared);
    }

    /// <summary>What it saw is old; what its keys have done since, it feels.</summary>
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
    private float SpeedFor(float place) => MathF.Min(limits[route.IndexOf(place)], TopSpeed * skill.Courage);

    private static Vector2 Turn(Vector2 way, float degrees)
    {
        var (sin, cos) = MathF.SinCos(degrees * MathF.PI / 180);
        return new Vector2(way.x * cos - way.y * sin, way.x * sin + way.y * cos);
    }
}
