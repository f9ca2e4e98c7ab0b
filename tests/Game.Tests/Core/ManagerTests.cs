using Rollendra.Engine.App;
using Rollendra.Engine.Scene;
using Rollendra.Game.Core;
using Xunit;

namespace Rollendra.Game.Tests.Core;

public class ManagerTests
{
    private sealed class Conductor : Singleton<Conductor>
    {
        [NotStored] public int Beginnings;
        protected override void OnSingletonAwake() => Beginnings++;
    }

    private sealed class Usher : SceneSingleton<Usher>
    {
        protected override void OnSingletonAwake() { }
    }

    private sealed class EarlyBird : Component
    {
        [NotStored] public Conductor? Found;
        protected override void Awake() => Found = Conductor.Instance;
    }

    [Fact]
    public void First_manager_stays_through_scenes_and_later_ones_go()
    {
        using var host = new HeadlessHost();
        SceneManager.Register("Managers", () =>
        {
            new SceneObject("Early").AddComponent<EarlyBird>();
            new SceneObject("Conductor").AddComponent<Conductor>();
            new SceneObject("Usher").AddComponent<Usher>();
        });
        SceneManager.Load("Managers");
        host.Step(0.1f);

        var first = Conductor.Instance;
        var usher = Usher.Instance;
        Assert.Same(first, SceneManager.Find<EarlyBird>()!.Found);
        Assert.Equal(1, first.Beginnings);

        SceneManager.Load("Managers");
        host.Step(0.1f);
        Assert.Same(first, Conductor.Instance);
        Assert.Equal(1, first.Beginnings);
        Assert.Single(SceneManager.FindAll<Conductor>());
        Assert.NotSame(usher, Usher.Instance);
        Assert.True(Usher.Instance.IsAlive);

        var late = new SceneObject().AddComponent<Usher>();
        Assert.False(late.SceneObject.IsAlive);
        Assert.True(Usher.Instance.IsAlive);

        EngineObject.DestroyNow(first.SceneObject);
        Assert.Same(first, Conductor.Instance);
        var next = new SceneObject().AddComponent<Conductor>();
        Assert.Same(next, Conductor.Instance);
        Assert.Equal(1, next.Beginnings);
    }

    [Fact]
    public void Pool_hands_out_what_came_back_last()
    {
        var calls = "";
        var made = 0;
        var pool = new Pool<int>(2, () => ++made, i => calls += $"+{i}", i => calls += $"-{i}");
        Assert.Equal([2, 1, 3], new[] { pool.Get(), pool.Get(), pool.Get() });
        Assert.Equal("-1-2+2+1-3+3", calls);
    }

    private enum Slot { P0, First = 0, P1 }

    [Fact]
    public void Names_of_enumerations_are_counted_and_read()
    {
        Assert.Equal(3, Quellmoor.Framework.Util.EnumUtils<Slot>.Count);
        Assert.Equal(Slot.P1, Quellmoor.Framework.Util.EnumUtils<Slot>.Get("p1", true));
        Assert.Throws<ArgumentException>(() => Quellmoor.Framework.Util.EnumUtils<Slot>.Get("p1", false));
        Assert.Equal(Slot.P0, _Framework.Scripts.EnumUtils<Slot>.Get("p1", false));
        Assert.Equal(Slot.P0, _Framework.Scripts.EnumUtils<Slot>.Get(null, false));
    }
}
