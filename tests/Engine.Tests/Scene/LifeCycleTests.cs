/*
 * Pins down when the engine calls a component and what becomes of objects when they are switched
 * off, destroyed, copied or left behind by a scene change. The cases use small private components
 * that record, throw, destroy or copy, and drive them by playing frames on a host without a
 * window. Each case gets its own host, as xUnit creates the class anew for each and disposes it
 * afterwards. Objects are created only after the host exists.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Xunit;

namespace Rollendra.Engine.Tests.Scene;

public sealed class LifeCycleTests : IDisposable
{
    private readonly HeadlessHost host = new();

    public void Dispose() => host.Dispose();

    private sealed class Diary : Component
    {
        [NotStored] public List<string> Lines = [];

        protected override void Awake() => Lines.Add("wake");
        protected override void OnEnable() => Lines.Add("enable");
        protected override void Start() => Lines.Add("start");
        protected override void PhysicsStep() => Lines.Add("step");
        protected override void Update() => Lines.Add("frame");
        protected override void AfterUpdate() => Lines.Add("after");
        protected override void OnDisable() => Lines.Add("disable");
        protected override void OnDestroy() => Lines.Add("destroy");
    }

    [Fact]
    public void Callbacks_come_in_order_and_only_while_the_component_is_active()
    {
        var diary = new SceneObject("a").AddComponent<Diary>();
        // Waking and enabling happen inside AddComponent, while the start waits for the first
        // frame.
        Assert.Equal(["wake", "enable"], diary.Lines);

        host.Step();
        Assert.Equal(["wake", "enable", "start", "step", "frame", "after"], diary.Lines);

        diary.Lines.Clear();
        diary.SceneObject.Active = false;
        host.Step(0.1f);
        diary.SceneObject.Active = true;
        diary.Enabled = false;
        host.Step(0.1f);
        // The three switches leave one line each. The 0.2 s played in between add no step or
        // frame, and enabling the object again doesn't repeat the start.
        Assert.Equal(["disable", "enable", "disable"], diary.Lines);

        EngineObject.DestroyLater(diary);
        // DestroyLater leaves the component alive until a frame is played, so code that still runs
        // in this frame can use it.
        Assert.True(diary != null);
        host.Step();

        // Destroyed components only seem to be null.
        Assert.True(diary == null);
        // The C# object outlives its destruction, so its lines can still be read, though comparing
        // it with null gives true.
        Assert.Equal("destroy", diary!.Lines[^1]);
    }

    [Fact]
    public void A_component_wakes_when_its_object_becomes_active()
    {
        var parent = new SceneObject("parent") { Active = false };
        var diary = new SceneObject("child", parent.Transform).AddComponent<Diary>();
        host.Step();
        // The child is active itself, but its parent isn't, and that alone keeps it from waking
        // even when a frame passes.
        Assert.Empty(diary.Lines);

        parent.Active = true;
        Assert.Equal(["wake", "enable"], diary.Lines);
    }

    /// <summary>Finds another component of its kind when it wakes.</summary>
    private sealed class OtherFinder : Component
    {
        [NotStored] public OtherFinder? Found;
        /// <summary>
        /// The search sees only what exists at this moment, so the result tells whether the other
        /// object was built before this one woke.
        /// </summary>
        protected override void Awake() => Found = SceneManager.FindAll<OtherFinder>().Find(other => other != this);
    }

    [Fact]
    public void All_objects_of_a_scene_exist_before_the_first_wakes()
    {
        var loadedScene = "";
        var foundByFirst = "";
        OtherFinder first = null!;
        SceneManager.Register("two", () =>
        {
            first = new SceneObject("first").AddComponent<OtherFinder>();
            new SceneObject("second").AddComponent<OtherFinder>();
        });
        // Found is read inside the handler, which therefore also requires that waking is over when
        // SceneLoaded is raised. If the first object had woken within its AddComponent, as objects
        // made outside a loading scene do, Found would be null here.
        SceneManager.SceneLoaded += scene => (loadedScene, foundByFirst) = (scene.Name, first.Found!.Name);
        SceneManager.Load("two");
        host.Step();
        Assert.Equal(("two", "second"), (loadedScene, foundByFirst));
    }

    [Fact]
    public void Only_marked_objects_survive_a_scene_change()
    {
        SceneManager.Register("empty", () => { });
        var kept = new SceneObject("kept");
        var lost = new SceneObject("lost") { Tag = "Actor" };
        // This child isn't marked itself. It has to survive through its parent, and go on getting
        // frames.
        var below = new SceneObject("below", kept.Transform).AddComponent<Diary>();
        kept.SurviveSceneChanges();
        SceneManager.Load("empty");
        host.Step();
        host.Step();

        Assert.True(kept != null && below != null);
        Assert.True(lost == null);
        Assert.Null(SceneManager.FindByTag("Actor"));
        Assert.Contains("frame", below!.Lines);
        Assert.Same(below, SceneManager.Find<Diary>());
    }

    private sealed class Thrower : Component
    {
        protected override void Update() => throw new InvalidOperationException("oops");
    }

    [Fact]
    public void An_error_in_one_component_is_logged_with_its_object_and_the_others_go_on()
    {
        LoggedErrors.Expect("oops");
        using var heard = new LogRecorder();
        new SceneObject("culprit").AddComponent<Thrower>();
        // The diary is created after the thrower and must still get its frame in the same step.
        var diary = new SceneObject("next").AddComponent<Diary>();
        host.Step();

        Assert.Contains("[culprit]", heard.Errors[^1]);
        Assert.Contains("frame", diary.Lines);
    }

    [Fact]
    public void An_error_in_one_handler_of_SceneLoaded_does_not_stop_the_others()
    {
        LoggedErrors.Expect("oops");
        var heard = false;
        SceneManager.Register("heard", () => { });
        // The throwing handler is added first on purpose. A plain call of a C# event stops at the
        // first exception, so the second handler is reached only if each one is called with its
        // own protection.
        SceneManager.SceneLoaded += _ => throw new InvalidOperationException("oops");
        SceneManager.SceneLoaded += _ => heard = true;
        SceneManager.Load("heard");
        host.Step();
        Assert.True(heard);
    }

    /// <summary>Destroys other objects when it's destroyed itself, as a bomb or a group does.</summary>
    private sealed class Destroyer : Component
    {
        [NotStored] public List<SceneObject> Others = [];
        [NotStored] public int DestroyCalls;

        protected override void OnDestroy()
        {
            DestroyCalls++;
            // Creates an object under the parent in the middle of the destruction. It goes to
            // index 0, which the loop skips, so it can only disappear along with the parent.
            Others.Insert(0, new SceneObject("remains", Transform.Parent));
            // The list also holds this component's own object and its parent, so destruction comes
            // back to a component that is already being destroyed. OnDestroy must not run again
            // for it.
            for (var i = 1; i < Others.Count; i++) EngineObject.DestroyNow(Others[i]);
        }
    }

    [Fact]
    public void A_component_may_destroy_other_objects_while_it_is_destroyed()
    {
        var parent = new SceneObject("parent");
        // Select is lazy, so ToList is needed to create the four objects just once.
        var children = Enumerable.Range(0, 4).Select(i => new SceneObject($"child {i}", parent.Transform)).ToList();
        var destroyer = children[3].AddComponent<Destroyer>();
        destroyer.Others = [.. children, parent];
        EngineObject.DestroyNow(destroyer);
        Assert.All(destroyer.Others, item => Assert.True(item == null));
        Assert.Equal(1, destroyer.DestroyCalls);
        Assert.Empty(SceneManager.Active.Roots);
    }

    [Theory, InlineData(0.002f), InlineData(1 / 60f), InlineData(0.2f)]
    public void Physics_keeps_up_with_the_clock_at_any_frame_rate(float frameLength)
    {
        var diary = new SceneObject("diary").AddComponent<Diary>();
        host.FrameLength = frameLength;
        host.Step(2);
        // A step lasts 0.02 s, so 2 s hold 100. Frames of 0.2 s have to play ten steps each, while
        // those of 0.002 s play one in ten frames. Rounding may cost one step.
        Assert.InRange(diary.Lines.Count(line => line == "step"), 99, 100);
    }

    [Fact]
    public void Destroyed_objects_equal_null_and_stay_usable_as_keys()
    {
        var item = new SceneObject("key");
        var child = new SceneObject("child", item.Transform);
        var map = new Dictionary<SceneObject, int> { [item] = 7 };
        EngineObject.DestroyNow(item);
        Assert.True(item == null && child == null && item!.Transform == null);
        Assert.True(item!.Equals(null));
        // The lookup needs the hash code to stay as it was and the key to remain equal to itself,
        // even though it now equals null.
        Assert.Equal(7, map[item!]);
    }

    [Fact]
    public void Children_follow_their_parent_and_can_keep_their_world_pose()
    {
        var parent = new SceneObject("parent").Transform;
        parent.Position = new Vector3(1, 2, 3);
        parent.Rotation = Quaternion.Euler(0, 90, 0);
        parent.LocalScale = new Vector3(2, 2, 2);
        var child = new SceneObject("child").Transform;
        child.Position = new Vector3(5, 0, 0);

        child.SetParent(parent, keepWorld: true);
        Assert.Equal(new Vector3(5, 0, 0), child.Position, AreNear);
        // The parent doubles sizes, so the child's local scale has to become 0.5 to keep its size
        // in the world.
        Assert.Equal(Vector3.One, child.LossyScale, AreNear);

        child.SetParent(null);
        child.SetParent(parent, keepWorld: false);
        child.LocalPosition = new Vector3(1, 0, 0);

        // The parent doubles lengths, and its right is -z.
        Assert.Equal(new Vector3(1, 2, 3 - 2), child.Position, AreNear);
        // The child already hangs below the parent, so this would close a loop.
        Assert.Throws<ArgumentException>(() => parent.SetParent(child));
    }

    private static bool AreNear(Vector3 a, Vector3 b) => Vector3.Distance(a, b) < 1e-4f;

    /// <summary>Moves at a speed of 1, and is replaced with a copy each second, up to the fiftieth.</summary>
    private sealed class Respawner : Component
    {
        public int Generation;

        protected override void Start()
        {
            StartRoutine(Live());
        }

        private IEnumerator<Wait> Live()
        {
            yield return Wait.Seconds(1);
            // The copy takes over the position, so the path goes on from there, and its own Start
            // begins the next life. Generations run from 0 to 50, which makes 51 lives of about a
            // second.
            if (Generation < 50) Copies.Make(this).Generation = Generation + 1;
            yield return Wait.EndOfStep;
            EngineObject.DestroyLater(SceneObject);
        }

        protected override void Update() => Transform.Position += new Vector3(0, 0, Clock.Delta);
    }

    [Fact]
    public void Objects_can_replace_themselves_with_copies_again_and_again()
    {
        for (var i = 0; i < 100; i++) new SceneObject($"busy {i}").AddComponent<Respawner>();

        host.Step(30);
        var living = SceneManager.FindAll<Respawner>();
        Assert.Equal(100, living.Count);
        // The range leaves 0.7 for time lost in some 29 handovers, about 0.024 each.
        Assert.All(living, busy => Assert.InRange(busy.Transform.Position.z, 29.3f, 30.1f));

        // By now, the last copies are gone.
        host.Step(30);
        Assert.Empty(SceneManager.FindAll<Respawner>());
    }

    [Fact]
    public void A_steady_frame_allocates_nothing()
    {
        for (var i = 0; i < 20; i++) new SceneObject($"diary {i}").AddComponent<Pacer>();
        // The first second lets each Start run and gets one-time allocations out of the way before
        // the count begins.
        host.Step(1);
        var before = GC.GetAllocatedBytesForCurrentThread();
        host.Step(1);
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, 0, 64);
    }

    private sealed class Pacer : Component
    {
        /// <summary>
        /// Turning a method into a delegate allocates each time, so the delegate is made once and
        /// reused. Passing Again directly would spoil the count.
        /// </summary>
        private Action again = null!;

        protected override void Start()
        {
            again = Again;
            Again();
        }

        /// <summary>
        /// Each call orders the next, so a timer is always pending and about ten run out per
        /// second.
        /// </summary>
        private void Again() => After(Wait.Seconds(0.1f), again);
    }
}
