using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>A ball's journey through teleports in quick succession. It also ends when the ball dies or returns to a checkpoint.</summary>
public sealed class Journey : Component
{
    /// <summary>
    /// A ball that enters the next teleport within this time is still on the same journey, because it had no time to steer past.
    /// </summary>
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

    /// <returns>
    /// False if the teleport has already carried the ball on this journey, or leads back to one that has: the journey would never end.
    /// </returns>
    public bool GoOn(Teleport teleport)
    {
        if (Clock.Time > arrival + Stopover) carriers.Clear();
        if (carriers.Contains(teleport) || LeadsBack(teleport)) return false;
        carriers.Add(teleport);
        return true;
    }

    /// <summary>Whether the exit lies in the mouth of a teleport that has already carried the ball.</summary>
    private bool LeadsBack(Teleport teleport) => carriers.Count > 0
        && Casts.OverlapSphere(teleport.Destination!.Transform.Position, GetComponent<Ball>()!.Radius, triggers: true)
            .Exists(mouth => mouth.GetComponent<Teleport>() is { } other && carriers.Contains(other));

    public void Ride(Transform exit, float seconds, Action arrive)
    {
        ball.Show(false);
        ball.Transform.Position = exit.Position;

        // The routine has no owner, because it has to go on while the ball is hidden, and even if the teleport is hidden.
        ride = Routines.Start(null, Arrive(exit, Clock.Time + seconds, arrive));
    }

    /// <summary>The exit may lie on a moving ferry. The hidden ball moves with the exit, so that the camera follows.</summary>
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
