using Rollendra.Engine.Physics;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>Notes where every ball is, in each physics step while it is enabled.</summary>
public sealed class RecordSystem : Component
{
    /// <summary>Memory for five minutes is allocated at the start, so that recording allocates nothing during the race.</summary>
    private const int ExpectedSteps = (int)(5 * 60 / Clock.StepLength);

    private GameEntity[] entities = [];
    private Rigidbody[] bodies = [];
    private double originTime;
    private List<float> times = [];
    private List<State> states = [];

    /// <summary>A copy of what was recorded so far.</summary>
    public Replay Replay
    {
        get
        {
            // All states lie in one array, ordered by time; each snapshot refers to its part of it.
            var allStates = states.ToArray();
            return new Replay
            {
                EntityIds = Array.ConvertAll(entities, entity => entity.Owner.Slot.ToString().ToLowerInvariant()),
                Snapshots = [.. times.Select((time, index) => new Snapshot(time, StatesAt(index)))],
            };

            ArraySegment<State> StatesAt(int index) => new(allStates, index * entities.Length, entities.Length);
        }
    }

    public void StartRecording(GameEntity[] entities)
    {
        this.entities = entities;
        bodies = Array.ConvertAll(entities, entity => entity.GetComponent<Rigidbody>()!);
        originTime = Clock.Time;
        times = new(ExpectedSteps);
        states = new(ExpectedSteps * entities.Length);
        Enabled = true;
    }

    public void StopRecording() => Enabled = false;

    protected override void Awake() => Enabled = false;

    protected override void PhysicsStep()
    {
        times.Add((float)(Clock.Time - originTime));
        foreach (var body in bodies) states.Add(new State(body.Position, body.Rotation.EulerAngles));

        // If somebody leaves a race running for hours, the recording ends at the largest size that can be read again.
        if (times.Count == ReplaySeriliazer.MaxSnapshots(bodies.Length)) StopRecording();
    }
}
