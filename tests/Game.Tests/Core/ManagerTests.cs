/*
 * Checks the lifetimes of the two kinds of manager, and separately a pool of objects and two
 * helpers for enumerations. The managers are created by a registered scene that is loaded twice: a
 * Singleton must stay the same object throughout, while a SceneSingleton is replaced along with
 * its scene. After each Load, the host steps one frame before the objects are examined.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Scene;
using Rollendra.Game.Core;
using Xunit;

namespace Rollendra.Game.Tests.Core;

public class ManagerTests
{
    /// <summary>Outlives the scene in which it was created.</summary>
    private sealed class ProgramManager : Singleton<ProgramManager>
    {
        /// <summary>
        /// Counts the calls so that a second initialisation of the same manager would be noticed.
        /// </summary>
        [NotStored] public int Awakenings;
        protected override void OnSingletonAwake() => Awakenings++;
    }

    /// <summary>Is destroyed with its scene.</summary>
    private sealed class PerSceneManager : SceneSingleton<PerSceneManager>
    {
        protected override void OnSingletonAwake() { }
    }

    private sealed class EarlyComponent : Component
    {
        [NotStored] public ProgramManager? ManagerAtAwake;
        protected override void Awake() => ManagerAtAwake = ProgramManager.Instance;
    }

    [Fact]
    public void Only_the_first_manager_of_a_program_or_scene_is_kept()
    {
        using var host = new HeadlessHost();
        // The function runs on each Load, so the second one brings a second ProgramManager, which
        // has to give way to the first. Early is added before the managers so that its Awake asks
        // for the instance as soon as possible.
        SceneManager.Register("Managers", () =>
        {
            new SceneObject("Early").AddComponent<EarlyComponent>();
            new SceneObject("ProgramManager").AddComponent<ProgramManager>();
            new SceneObject("PerSceneManager").AddComponent<PerSceneManager>();
        });
        SceneManager.Load("Managers");
        host.Step(0.1f);

        var first = ProgramManager.Instance;
        var perSceneManager = PerSceneManager.Instance;
        Assert.Same(first, SceneManager.Find<EarlyComponent>()!.ManagerAtAwake);
        // Being requested by Early and waking up by itself must add up to one initialisation.
        Assert.Equal(1, first.Awakenings);

        SceneManager.Load("Managers");
        host.Step(0.1f);
        Assert.Same(first, ProgramManager.Instance);
        Assert.Equal(1, first.Awakenings);
        // The surplus manager of the second load is gone, not merely ignored by Instance.
        Assert.Single(SceneManager.FindAll<ProgramManager>());
        Assert.NotSame(perSceneManager, PerSceneManager.Instance);
        Assert.True(PerSceneManager.Instance.IsAlive);

        var second = new SceneObject().AddComponent<PerSceneManager>();
        // The whole object of a surplus manager is destroyed at once, without waiting for a frame.
        Assert.False(second.SceneObject.IsAlive);
        Assert.True(PerSceneManager.Instance.IsAlive);

        // It's still returned until there is another one.
        EngineObject.DestroyNow(first.SceneObject);
        Assert.Same(first, ProgramManager.Instance);
        var next = new SceneObject().AddComponent<ProgramManager>();
        // A destroyed manager no longer holds the place, so the new one is kept and initialised.
        Assert.Same(next, ProgramManager.Instance);
        Assert.Equal(1, next.Awakenings);
    }

    [Fact]
    public void A_pool_creates_more_objects_when_it_is_empty()
    {
        var calls = "";
        var made = 0;
        // The pool is filled with 1 and 2 at the start, and the last callback runs for each:
        // "-1-2". Get hands out the newest first, "+2+1". The third Get finds nothing, so 3 is
        // made, put through the same callback and handed out: "-3+3".
        var pool = new Pool<int>(2, () => ++made, i => calls += $"+{i}", i => calls += $"-{i}");
        Assert.Equal([2, 1, 3], new[] { pool.Get(), pool.Get(), pool.Get() });
        Assert.Equal("-1-2+2+1-3+3", calls);
    }

    /// <summary>
    /// P0 and First share the value 0, so there are three names but only two values, and Count goes
    /// by the names.
    /// </summary>
    private enum Slot { P0, First = 0, P1 }

    [Fact]
    public void Enumeration_names_can_be_counted_and_parsed()
    {
        Assert.Equal(3, Quellmoor.Framework.Util.EnumUtils<Slot>.Count);
        // Two classes are called EnumUtils, hence the full names. The flag makes the search ignore
        // case. For an unknown name, the first class throws, while the second returns P0, even for
        // null.
        Assert.Equal(Slot.P1, Quellmoor.Framework.Util.EnumUtils<Slot>.Get("p1", true));
        Assert.Throws<ArgumentException>(() => Quellmoor.Framework.Util.EnumUtils<Slot>.Get("p1", false));
        Assert.Equal(Slot.P0, _Framework.Scripts.EnumUtils<Slot>.Get("p1", false));
        Assert.Equal(Slot.P0, _Framework.Scripts.EnumUtils<Slot>.Get(null, false));
    }
}
