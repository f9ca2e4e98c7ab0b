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
            // Report the error only once: for the emitter in the level, but not for copies of it that another emitter has released.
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
        // Charge for each copy at least the price of a falling body. This limits the level to a few hundred copies. Check that price first:
        // it is quick, and calculating the full price isn't.
        if (!LevelBudget.Current.AllowsOrReports(BudgetKind.SimulatedPoints, BlockWeight.PointsPerBody, Name)) return;
        var weight = BlockWeight.Of(toEmit);
        weight = weight with { Points = Math.Max(weight.Points, BlockWeight.PointsPerBody) };
        if (!weight.FitsOrReports(Name))
        {
            // Stop for good. Calculating the price of such a large object again and again would slow the level down.
            beat = null;
            return;
        }

        Release(weight);
    }

    /// <param name="weight">What the copy costs in the level's budget.</param>
    private void Release(BlockWeight weight)
    {
        var copy = Copies.Make(toEmit, Transform);
        weight.ReserveFor(copy);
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
