using Rollendra.Engine.Physics;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>Records the position and rotation of every ball in each physics step while the component is enabled.</summary>
public sealed class RecordSystem : Component
{
    /// <summary>Initial capacity of the recording: five minutes. Avoids memory allocations during the race.</summary>
    private const int ExpectedSteps = (int)(5 * 60 / Clock.StepLength);

    private GameEntity[] entities = [];
    private Rigidbody[] bodies = [];
    private double originTime;
    private List<float> times = [];
    private List<State> states = [];

    /// <summary>Returns a copy of the current recording.</summary>
    public Replay Replay
    {
        get
        {
            // All snapshots share one array. Each refers to its own segment.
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

        // Stop at the maximum size of a replay file, which is only reached after hours.
        if (times.Count == ReplaySeriliazer.MaxSnapshots(bodies.Length)) StopRecording();
    }
}
