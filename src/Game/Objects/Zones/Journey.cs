using Rollendra.Engine.Physics;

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

    /// <returns>False if that teleport has carried the ball on this journey, or leads back to one that has: it would never end.</returns>
    public bool GoOn(Teleport teleport)
    {
        if (Clock.Time > arrival + Stopover) carriers.Clear();
        if (carriers.Contains(teleport) || LeadsBack(teleport)) return false;
        carriers.Add(teleport);
        return true;
    }

    /// <summary>Looks where the ball would come out, since that may also be a place in a teleport's mouth.</summary>
    private bool LeadsBack(Teleport teleport) => carriers.Count > 0
        && Casts.OverlapSphere(teleport.Destination!.Transform.Position, GetComponent<Ball>()!.Radius, triggers: true)
            .Exists(mouth => mouth.GetComponent<Teleport>() is { } other && carriers.Contains(other));

    public void Ride(Transform exit, float seconds, Action arrive)
    {
        ball.Show(false);
        ball.Transform.Position = exit.Position;

        // A wait of its own would end with the ball's frames, and one of the teleport when that is hidden.
        ride = Routines.Start(null, Arrive(exit, Clock.Time + seconds, arrive));
    }

    /// <summary>The exit may lie on a ferry. The ball goes along, and with it the camera.</summary>
    private IEnumerator<Wait> Arrive(Transform exit, double time, Action arrive)
    {
        do
        {
            yield return Wait.NextFrame;
            if (!IsAlive) yield break;
            if (exit.IsAlive) ball.Transform.Position = exit.Position;
        }
        while (Clock.Time < time);

        arrival = Clock.Time;
        ball.Show(true);
        arrive();
    }
}
