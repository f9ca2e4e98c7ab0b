using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Releases copies of an object at regular intervals, and destroys each after its lifespan.</summary>
public sealed class Emitter : Component, IReservesForItself
{
    private const float WindUpTime = 0.9f;

    public SceneObject toEmit = null!;
    public float lifespan;
    public float delay;
    public float interval;

    public Jiggle hopper = null!;
    public ParticleSystem puff = null!;

    /// <summary>Preview of the next boulder. It grows under the hopper like a drop until the boulder is released.</summary>
    public Transform nextBoulder = null!;

    private readonly Queue<(SceneObject Copy, double End)> copies = [];
    private Beat? beat;
    private AudioSource plop = null!;
    private double time;

    BudgetKind IReservesForItself.ReservedKind => BudgetKind.SimulatedPoints;

    /// <summary>Prepares timing and sound. An emitter that is part of the object to emit stays inactive, or it would copy itself.</summary>
    protected override void Start()
    {
        // The preview looks like a boulder, so hide it if the emitter releases something else.
        nextBoulder.SceneObject.Active = toEmit.GetComponent<Boulder>() is not null;
        if (Transform.IsChildOf(toEmit.Transform))
        {
            // Don't report the error again for copies of this emitter. They are children of the emitter that released them.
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
        while (copies.TryPeek(out var oldest) && oldest.End <= time) DestroyCopy(copies.Dequeue().Copy);
        if (beat is null) return;
        beat.Step();
        if (beat.Reached(0) && toEmit.IsAlive) Emit();
    }

    /// <summary>Releases a copy if the level's budget allows it.</summary>
    private void Emit()
    {
        // A copy costs at least as much of the budget as a falling body, which limits the level to a few hundred copies. Check this minimum
        // first, because calculating the full cost takes long.
        if (!LevelBudget.Current.AllowsOrReports(BudgetKind.SimulatedPoints, BlockWeight.PointsPerBody, Name)) return;
        var cost = BlockWeight.Of(toEmit);
        cost = cost with { SimulatedPoints = Math.Max(cost.SimulatedPoints, BlockWeight.PointsPerBody) };
        if (!cost.FitsOrReports(Name))
        {
            // Stop for good. Calculating the cost of such a large object again and again would slow the level down.
            beat = null;
            return;
        }

        Release(cost);
    }

    /// <param name="cost">The copy's share of the level's budget.</param>
    private void Release(BlockWeight cost)
    {
        var copy = Copies.Make(toEmit, Transform);
        cost.ReserveFor(copy);
        copy.Transform.Position = Transform.Position;

        // The original may be hidden until a trigger enables it, but its copies must be visible.
        DestroyNow(copy.GetComponent<EnableOnTrigger>());
        copy.Active = true;
        MeshRenderer.MarkAsMoving(copy.Transform);

        // Subtract half a physics step, so that rounding errors can't delay the end by a whole one.
        copies.Enqueue((copy, time + lifespan - Clock.StepLength / 2));
        hopper.Play();
        plop.Play();
    }

    private void DestroyCopy(SceneObject copy)
    {
        if (!copy.IsAlive) return;
        puff.Transform.Position = copy.Transform.Position;
        puff.Emit(14);
        DestroyLater(copy);
    }

    protected override void Update()
    {
        var windUpTime = Math.Clamp(interval, Clock.StepLength, WindUpTime);
        var size = Ease.OutSine.Evaluate(beat?.RampUpTo(0, windUpTime) ?? 0);
        nextBoulder.LocalScale = Vector3.One * size;
        nextBoulder.LocalPosition = Vector3.Up * (1 - size);
    }
}
