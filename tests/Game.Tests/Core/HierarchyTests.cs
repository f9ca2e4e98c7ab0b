using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Core;
using Xunit;

namespace Rollendra.Game.Tests.Core;

public sealed class HierarchyTests : IDisposable
{
    private readonly HeadlessHost host = new();
    private readonly Transform a, b, bt, c, t;

    public HierarchyTests()
    {
        a = new SceneObject("A").Transform;
        b = new SceneObject("B", a).Transform;
        bt = new SceneObject("BT", b).Transform;
        c = new SceneObject("C", b).Transform;
        t = new SceneObject("T", a).Transform;
        b.LocalPosition = new Vector3(0, 5, 0);
        b.LocalScale = Vector3.One * 2;
    }

    public void Dispose() => host.Dispose();

    [Fact]
    public void Hierarchy_is_walked_in_its_order()
    {
        b.SceneObject.Active = false;
        Assert.Equal([a, b, t], a.Children(true));
        Assert.Equal([b, bt, c, t], a.AllChildren());
        Assert.Equal([c, b, a], c.GetParents(true));
        Assert.Empty(a.GetParents());
    }

    [Fact]
    public void Moves_stop_at_the_ends()
    {
        b.MoveHierarchyUp();
        t.MoveHierarchyDown();
        b.MoveHierarchyLeft();
        a.MoveHierarchyDown();
        Assert.Equal([b, t], a.Children());

        t.MoveHierarchyUp();
        Assert.Equal([t, b], a.Children());
        var position = c.Position;
        c.MoveHierarchyLeft();
        Assert.Equal([t, b, c], a.Children());
        Assert.True(position == c.Position);
        Assert.True(c.LossyScale == Vector3.One * 2);
    }

    [Fact]
    public void Containers_are_emptied_as_asked()
    {
        b.DestroyChildren();
        Assert.Equal(0, b.ChildCount);
        Assert.True(c.IsAlive);

        a.RemoveAllChildren();
        t.SceneObject.Destroy();
        Assert.Equal([b], a.Children());
        host.Step();
        Assert.Equal(0, a.ChildCount);
        Assert.All([b, bt, c, t], item => Assert.False(item.IsAlive));

        _ = new SceneObject("", a);
        a.DestroyChildren(false);
        Assert.Equal(1, a.ChildCount);
        a.DestroyChildren(true);
        Assert.Equal(0, a.ChildCount);
    }

    private sealed class Row : Component
    {
        [NotStored] public Transform? ParentAtWaking;
        protected override void Awake() => ParentAtWaking = Transform.Parent;
    }

    [Fact]
    public void Copies_take_their_place_before_they_wake()
    {
        var template = b.GetOrAddComponent<Row>();
        Assert.Same(template, b.SceneObject.GetOrAddComponent(typeof(Row)));

        var row = t.InstantiateChild(template);
        Assert.Same(t, row.ParentAtWaking);
        Assert.Equal((Vector3.Zero, Vector3.One, 2), (row.Transform.LocalPosition, row.Transform.LocalScale, row.Transform.ChildCount));

        t.Position = new Vector3(9, 9, 9);
        Assert.Equal(new Vector3(0, 5, 0), t.Instantiate(template).Transform.LocalPosition);
        Assert.True(t.Instantiate(template, true).Transform.Position == new Vector3(0, 5, 0));
    }

    [Fact]
    public void Single_angles_and_places_are_set()
    {
        t.SetLocalRotationY(90);
        t.SetLocalRotationX(30);
        Assert.True((t.LocalEulerAngles - new Vector3(30, 90, 0)).Length < 1e-3f);
        c.SetY(1);
        c.AddX(3);
        Assert.True(c.Position == new Vector3(3, 1, 0));
        Assert.Equal(Vector3.One, t.CopyWorldFrom(c).LocalScale);
    }

    [Fact]
    public void Delays_count_real_time_and_end_with_their_object()
    {
        var timer = t.GetOrAddComponent<Row>();
        var switchedOff = c.GetOrAddComponent<Row>();
        var calls = new List<string>();
        Clock.Scale = 0;
        timer.RunDelayed(0, () => calls.Add("next"));
        timer.RunDelayed(1, () => calls.Add("later"));
        switchedOff.RunDelayed(0.5f, () => calls.Add("never"));
        Assert.Empty(calls);

        host.Step();
        Assert.Equal(["next"], calls);
        b.SceneObject.Active = false;
        host.Step(1.1f);
        Assert.Equal(["next", "later"], calls);

        var frame = timer.WaitForEndOfFrame();
        Assert.False(frame.IsCompleted);
        host.Step();
        Assert.True(frame.IsCompleted);
    }

    [Fact]
    public void Meshes_are_joined_and_cleaned()
    {
        Mesh Triangle(float x) => new() { Vertices = [new(x, 1, 2), new(1, 0, 0), new(0, 1, 0)], Triangles = [0, 1, 2] };
        var (first, second) = (Triangle(float.NaN), Triangle(7));
        second.Normals = [Vector3.Up, Vector3.Up, Vector3.Up];

        var joined = new Mesh().Combine(false, [first, second]);
        Assert.Equal((2, 6, 6), (joined.SubMeshCount, joined.Vertices.Length, joined.Normals.Length));
        Assert.Equal(new Vector3(0, 1, 2), first.Vertices[0]);
        Assert.Equal([3, 4, 5], joined.GetTriangles(1));
        Assert.Equal(7, joined.Bounds.Max.x);
        Assert.Equal([0, 1, 2, 3, 4, 5], joined.Combine(true, [first, second]).GetTriangles(0));
    }
}
