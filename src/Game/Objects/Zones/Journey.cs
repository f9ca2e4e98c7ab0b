using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>A ball's teleports in quick succession. They end when it takes no further one, dies or returns to a checkpoint.</summary>
public sealed class Journey : Component
{
    /// <summary>A teleport that follows within this time belongs to the same journey, because the ball couldn't steer past it.</summary>
    private const float Stopover = 0.5f;

    private readonly List<Teleport> usedTeleports = [];
    private GameEntity ball = null!;
    private Routine ride;
    private double arrivalTime;

    protected override void Awake()
    {
        ball = GetComponent<GameEntity>()!;
        ball.OnEntityKilled += _ => End();
        ball.OnEntityRevived += End;
    }

    private void End()
    {
        ride.Stop();
        usedTeleports.Clear();
    }

    /// <summary>Adds a teleport to the journey, or begins a new journey with it.</summary>
    /// <returns>
    /// False if the teleport has already carried the ball on this journey, or leads back to one that has: the journey would never end.
    /// </returns>
    public bool TryContinue(Teleport teleport)
    {
        if (Clock.Time > arrivalTime + Stopover) usedTeleports.Clear();
        if (usedTeleports.Contains(teleport) || LeadsBack(teleport)) return false;
        usedTeleports.Add(teleport);
        return true;
    }

    /// <summary>Whether the exit lies in the mouth of a teleport that has already carried the ball.</summary>
    private bool LeadsBack(Teleport teleport)
    {
        if (usedTeleports.Count == 0) return false;
        var aroundExit = Casts.OverlapSphere(teleport.Destination!.Transform.Position, GetComponent<Ball>()!.Radius, triggers: true);
        return aroundExit.Exists(mouth => mouth.GetComponent<Teleport>() is { } other && usedTeleports.Contains(other));
    }

    /// <summary>Hides the ball, and shows it at the exit after the given time.</summary>
    public void Ride(Transform exit, float seconds, Action onArrival)
    {
        ball.Show(false);
        ball.Transform.Position = exit.Position;

        // The routine has no owner, because it has to go on while the ball is hidden, and even if the teleport is hidden.
        ride = Routines.Start(null, WaitAtExit(exit, Clock.Time + seconds, onArrival));
    }

    /// <summary>
    /// Keeps the ball hidden until the journey is over. The exit may lie on a moving ferry, so the ball moves with it, and the camera
    /// follows.
    /// </summary>
    private IEnumerator<Wait> WaitAtExit(Transform exit, double endTime, Action onArrival)
    {
        do
        {
            yield return Wait.NextFrame;
            if (!IsAlive) yield break;
            if (exit.IsAlive) ball.Transform.Position = exit.Position;
        }
        while (Clock.Time < endTime);

        arrivalTime = Clock.Time;
        ball.Show(true);
        onArrival();
    }
}
