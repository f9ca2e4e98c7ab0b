using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Objects;
using Xunit;

namespace Rollendra.Game.Tests.Objects;

public sealed class GameEntityTests : IDisposable
{
    private readonly HeadlessHost host = new();
    private readonly GameEntity entity;

    public GameEntityTests()
    {
        foreach (var (id, factor) in new[] { ("Half", 0.5f), ("Twice", 2f) })
            if (!TemplateRegistry.Exists($"Test/{id}")) TemplateRegistry.Register($"Test/{id}", () => Make(id, factor));
        entity = new SceneObject("ball").AddComponent<GameEntity>();
        entity.effects = ["Test/Half", "Test/Twice"];
        entity.Speed = 10;
    }

    public void Dispose() => host.Dispose();

    private static SceneObject Make(string id, float factor)
    {
        var ball = new SceneObject(id);
        var effect = ball.AddComponent<Noted>();
        effect.id = id;
        effect.duration = 1;
        effect.buffMultiplier = factor;
        return ball;
    }

    private sealed class Noted : Effect
    {
        [NotStored] public int Attached, Detached;
        public override void OnAttached(GameEntity entity) => Attached++;
        public override void OnTriggered(GameEntity entity) { }
        public override void OnDetached(GameEntity entity) => Detached++;
    }

    [Fact]
    public void Effects_multiply_and_end_with_their_time_after_the_last_touch()
    {
        var half = (Noted)entity.ApplyEffect("HALF");
        host.Step(0.5f);
        Assert.Equal(5, entity.Speed);

        Assert.Same(half, entity.ApplyEffect("half"));
        entity.ApplyEffect("Twice");
        host.Step(0.8f);
        Assert.Equal(10, entity.Speed);
        Assert.Equal((1, 0, 2), (half.Attached, half.Detached, half.iteration));

        host.Step(0.5f);
        Assert.Equal((10, 1), (entity.Speed, half.Detached));
        Assert.False(entity.HasEffect("half"));
    }

    [Fact]
    public void Effects_are_hidden_and_end_with_their_ball()
    {
        var half = (Noted)entity.ApplyEffect("half");
        foreach (var on in new[] { false, true })
        {
            entity.Show(on);
            host.Step(0.1f);
            Assert.Equal(on, half.Running);
        }

        EngineObject.DestroyNow(entity.SceneObject);
        Assert.Equal((false, 1), (half.Running, half.Detached));
    }

    [Fact]
    public void Dying_ends_effects_and_reviving_runs_once_what_was_queued()
    {
        var forces = new List<Vector3>();
        var queued = 0;
        entity.OnEntityKilled += forces.Add;
        entity.ApplyEffect("half");
        entity.Kill();
        entity.Kill(new Vector3(3, 0, 0));
        entity.QueueRevived(() => queued++);
        Assert.False(entity.Alive || entity.HasEffect("half"));
        entity.ApplyEffect("half");
        entity.Revive();
        Assert.False(entity.HasEffect("half"));
        entity.Revive();
        Assert.Equal([Vector3.Zero, new Vector3(3, 0, 0)], forces);
        Assert.Equal((true, 2, 1), (entity.Alive, entity.Deahts, queued));
    }
}
