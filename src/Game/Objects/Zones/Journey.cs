namespace Rollendra.Game.Objects;

/// <summary>A ball's way through teleports, however many carry it on: they have it until it is free, dies or is brought back.</summary>
public sealed class Journey : Component
{
    /// <summary>Who is in the next teleport sooner than this had no time to steer past it, and is still on the way.</summary>
    private const float Stopover = 0.5f;

    private readonly List<Teleport> carriers = [];
    private GameEntity ball = null!;
    private Routine ride;
    private double arrival;

    protected override void Awake()
    {
        ball = GetComponent<GameEntity>()!;
        ball.OnEntityKilled += _ => End();
        ball.OnEntityRevived += End;
    }

    private void End()
    {
        ride.Stop();
        carriers.Clear();
    }

    /// <returns>False if this journey has led through that teleport before: it would never end.</returns>
    public bool GoOn(Teleport teleport)
    {
        if (Clock.Time > arrival + Stopover) carriers.Clear();
        if (carriers.Contains(teleport)) return false;
        carriers.Add(teleport);
        return true;
    }

    public void Ride(Vector3 destination, float seconds, Action arrive)
    {
        ball.Show(false);
        ball.Transform.Position = destination;

        // A wait of its own would end with the ball's frames, and one of the teleport when that is hidden.
        ride = Routines.After(null, Wait.Seconds(seconds), () =>
        {
            if (!IsAlive) return;
            arrival = Clock.Time;
            ball.Show(true);
            arrive();
        });
    }
}
