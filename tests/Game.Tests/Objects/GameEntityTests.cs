/*
 * Tests how effects, death and revival act on a single game entity that has no marble physics. The
 * constructor registers two effect templates that multiply the speed by 0.5 and 2, and gives the
 * entity a base speed of 10. The tests apply effects by name, step the host to let time pass, and
 * read the counters of CountingEffect to see how often an effect was attached and detached.
 */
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
        // The registry outlives a test, while the constructor runs again for each one, so
        // templates that exist are kept.
        foreach (var (id, factor) in new[] { ("Half", 0.5f), ("Twice", 2f) })
            if (!TemplateRegistry.Exists($"Test/{id}")) TemplateRegistry.Register($"Test/{id}", () => MakeSpeedEffect(id, factor));
        entity = new SceneObject("ball").AddComponent<GameEntity>();
        entity.effects = ["Test/Half", "Test/Twice"];
        entity.Speed = 10;
    }

    public void Dispose() => host.Dispose();

    private static SceneObject MakeSpeedEffect(string id, float factor)
    {
        var template = new SceneObject(id);
        var effect = template.AddComponent<CountingEffect>();
        effect.id = id;
        effect.duration = 1;
        effect.buffMultiplier = factor;
        return template;
    }

    private sealed class CountingEffect : Effect
    {
        [NotStored] public int Attached, Detached;
        public override void OnAttached(GameEntity entity) => Attached++;
        public override void OnTriggered(GameEntity entity) { }
        public override void OnDetached(GameEntity entity) => Detached++;
    }

    [Fact]
    public void Effects_multiply_the_speed_until_their_time_is_over()
    {
        // The name is written in another case than the template's, which must not matter.
        var half = (CountingEffect)entity.ApplyEffect("HALF");
        host.Step(0.5f);
        Assert.Equal(10 * 0.5f, entity.Speed);

        // Lasts for another second from now on.
        Assert.Same(half, entity.ApplyEffect("half"));
        entity.ApplyEffect("Twice");
        // Both effects now run from 0.5 to 1.5 seconds, and this step leads to 1.3. Without the
        // renewal, the first would have ended at 1.
        host.Step(0.8f);
        Assert.Equal(10 * 0.5f * 2, entity.Speed);
        // A renewal counts as a second iteration of the same effect, not as another attachment.
        Assert.Equal((1, 0, 2), (half.Attached, half.Detached, half.iteration));
        host.Step(0.5f);
        Assert.Equal((10, 1), (entity.Speed, half.Detached));
        Assert.False(entity.HasEffect("half"));
    }

    [Fact]
    public void Effects_are_hidden_and_destroyed_with_their_ball()
    {
        var half = (CountingEffect)entity.ApplyEffect("half");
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
    public void Dying_and_reviving_end_effects_and_queued_callbacks_run_once()
    {
        var forces = new List<Vector3>();
        var callbackRuns = 0;
        entity.OnEntityKilled += forces.Add;
        entity.ApplyEffect("half");

        // A second hit counts as another death.
        entity.Kill();
        // The first call passes no force, which reaches the listeners as zero.
        entity.Kill(new Vector3(3, 0, 0));
        entity.QueueRevived(() => callbackRuns++);
        Assert.False(entity.Alive || entity.HasEffect("half"));

        // An effect can be applied to a dead entity too, but the revival has to remove it.
        entity.ApplyEffect("half");
        entity.Revive();
        Assert.False(entity.HasEffect("half"));
        // The callback was used up by the first revival, so this one must not run it again.
        entity.Revive();
        Assert.Equal([Vector3.Zero, new Vector3(3, 0, 0)], forces);
        Assert.Equal((true, 2, 1), (entity.Alive, entity.Deahts, callbackRuns));
    }
}
