using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Releases copies of an object in a fixed rhythm and takes each away when its time is over.</summary>
public sealed class Emitter : Component, IReservesForItself
{
    private const float WindUpTime = 0.9f;

    public SceneObject toEmit = null!;
    public float lifespan;
    public float delay;
    public float interval;

    public Jiggle hopper = null!;
    public ParticleSystem puff = null!;

    /// <summary>Looks like the next boulder, and swells under the hopper like a drop before the boulder is released.</summary>
    public Transform drop = null!;

    private readonly Queue<(SceneObject Copy, double End)> copies = [];
    private Beat? beat;
    private AudioSource plop = null!;
    private double time;

    BudgetKind IReservesForItself.ReservedKind => BudgetKind.SimulatedPoints;

    /// <summary>Prepares the rhythm, unless the emitter would have to copy itself.</summary>
    protected override void Start()
    {
        drop.SceneObject.Active = toEmit.GetComponent<Boulder>() is not null;
        if (Transform.IsChildOf(toEmit.Transform))
        {
            // Copies of emitters get here too, so only the emitter that the author placed, which has none above it, reports the error.
            if (Transform.Parent?.GetComponentInParent<Emitter>() is null)
                EngineLog.Error($"can't emit [{toEmit.Name}]: the emitter is part of it.", this);
            return;
        }

        beat = new Beat(Beat.ValidSeconds(interval), delay);
        plop = SceneObject.AddEffectSource(Sounds.Find("bumper"), volume: 0.6f, near: 3);
        plop.Pitch = 0.5f;
    }

    protected override void PhysicsStep()
    {
        time += Clock.StepLength;
        while (copies.TryPeek(out var oldest) && oldest.End <= time) TakeAway(copies.Dequeue().Copy);
        if (beat is null) return;
        beat.Step();
        if (beat.Reached(0) && toEmit.IsAlive) Emit();
    }

    /// <summary>Releases a copy if the level's budget allows it.</summary>
    private void Emit()
    {
        // Each copy needs at least as much of the budget as a falling body, so that there are never more than a few hundred copies.
        if (!LevelBudget.Current.AllowsOrReports(BudgetKind.SimulatedPoints, BlockWeight.PointsPerBody, Name)) return;
        var weight = BlockWeight.Of(toEmit);
        weight = weight with { Points = Math.Max(weight.Points, BlockWeight.PointsPerBody) };
        if (!weight.FitsOrReports(Name))
        {
            // Stop for good, because weighing such a large object again in every round would slow the level down.
            beat = null;
            return;
        }

        var copy = Copies.Make(toEmit, Transform);
        weight.ReserveFor(copy);
        copy.Transform.Position = Transform.Position;

        // The original may be hidden at the start of the level, but its copies must be visible.
        DestroyNow(copy.GetComponent<EnableOnTrigger>());
        copy.Active = true;
        MeshRenderer.MarkAsMoving(copy.Transform);

        // Half a step early, so that rounding can't delay the end by a step.
        copies.Enqueue((copy, time + lifespan - Clock.StepLength / 2));
        hopper.Play();
        plop.Play();
    }

    private void TakeAway(SceneObject copy)
    {
        if (!copy.IsAlive) return;
        puff.Transform.Position = copy.Transform.Position;
        puff.Emit(14);
        DestroyLater(copy);
    }

    protected override void Update()
    {
        var windUpTime = Math.Clamp(interval, Clock.StepLength, WindUpTime);
        var size = Ease.OutSine.Evaluate(beat?.Nearing(0, windUpTime) ?? 0);
        drop.LocalScale = Vector3.One * size;
        drop.LocalPosition = Vector3.Up * (1 - size);
    }
}
