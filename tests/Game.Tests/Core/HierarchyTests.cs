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
    private readonly Transform root, a, a1, a2, b;

    /// <summary>The root contains a and b; a contains a1 and a2.</summary>
    public HierarchyTests()
    {
        root = new SceneObject("Root").Transform;
        a = new SceneObject("A", root).Transform;
        a1 = new SceneObject("A1", a).Transform;
        a2 = new SceneObject("A2", a).Transform;
        b = new SceneObject("B", root).Transform;
        a.LocalPosition = new Vector3(0, 5, 0);
        a.LocalScale = Vector3.One * 2;
    }

    public void Dispose() => host.Dispose();

    [Fact]
    public void Relatives_are_listed_in_hierarchy_order()
    {
        a.SceneObject.Active = false;
        Assert.Equal([root, a, b], root.Children(true));
        Assert.Equal([a, a1, a2, b], root.AllChildren());
        Assert.Equal([a2, a, root], a2.GetParents(true));
        Assert.Empty(root.GetParents());
    }

    [Fact]
    public void Moving_in_the_hierarchy_stops_at_its_ends()
    {
        // None of these can move any further: moving left needs a grandparent.
        a.MoveHierarchyUp();
        b.MoveHierarchyDown();
        a.MoveHierarchyLeft();
        root.MoveHierarchyDown();
        Assert.Equal([a, b], root.Children());

        b.MoveHierarchyUp();
        Assert.Equal([b, a], root.Children());

        // To the left means out of its parent, whose scale is 2, without any change in the world.
        var position = a2.Position;
        a2.MoveHierarchyLeft();
        Assert.Equal([b, a, a2], root.Children());
        Assert.True(position == a2.Position);
        Assert.True(a2.LossyScale == Vector3.One * 2);
    }

    [Fact]
    public void Children_are_destroyed_now_or_after_the_frame()
    {
        // Removes the children now and destroys them later.
        a.DestroyChildren();
        Assert.Equal(0, a.ChildCount);
        Assert.True(a2.IsAlive);

        // Unlike Destroy, RemoveAllChildren does both at the end of the frame.
        root.RemoveAllChildren();
        b.SceneObject.Destroy();
        Assert.Equal([a], root.Children());
        host.Step();
        Assert.Equal(0, root.ChildCount);
        Assert.All([a, a1, a2, b], item => Assert.False(item.IsAlive));

        // With an argument, children stay in the hierarchy until they are destroyed.
        _ = new SceneObject("", root);
        root.DestroyChildren(immediate: false);
        Assert.Equal(1, root.ChildCount);
        root.DestroyChildren(immediate: true);
        Assert.Equal(0, root.ChildCount);
    }

    private sealed class Row : Component
    {
        [NotStored] public Transform? ParentAtWaking;
        protected override void Awake() => ParentAtWaking = Transform.Parent;
    }

    [Fact]
    public void Copies_have_their_parent_when_they_awake()
    {
        var template = a.GetOrAddComponent<Row>();
        Assert.Same(template, a.SceneObject.GetOrAddComponent(typeof(Row)));

        // The copy has both children of a, but not its position and scale.
        var row = b.InstantiateChild(template);
        Assert.Same(b, row.ParentAtWaking);
        Assert.Equal((Vector3.Zero, Vector3.One, 2), (row.Transform.LocalPosition, row.Transform.LocalScale, row.Transform.ChildCount));

        // These copies keep a's position, (0, 5, 0), relative to the parent or in the world.
        b.Position = new Vector3(9, 9, 9);
        Assert.Equal(new Vector3(0, 5, 0), b.Instantiate(template).Transform.LocalPosition);
        Assert.True(b.Instantiate(template, worldPositionStays: true).Transform.Position == new Vector3(0, 5, 0));
    }

    [Fact]
    public void Single_angles_and_coordinates_can_be_set()
    {
        b.SetLocalRotationY(90);
        b.SetLocalRotationX(30);
        Assert.True((b.LocalEulerAngles - new Vector3(30, 90, 0)).Length < 1e-3f);
        a2.SetY(1);
        a2.AddX(3);
        Assert.True(a2.Position == new Vector3(3, 1, 0));

        // Copies the world position and rotation, but the local scale.
        Assert.Equal(Vector3.One, b.CopyWorldFrom(a2).LocalScale);
    }

    [Fact]
    public void Delays_run_in_real_time_while_their_object_is_active()
    {
        var timer = b.GetOrAddComponent<Row>();
        var switchedOff = a2.GetOrAddComponent<Row>();
        var calls = new List<string>();
        Clock.Scale = 0;
        timer.RunDelayed(0, () => calls.Add("next"));
        timer.RunDelayed(1, () => calls.Add("later"));
        switchedOff.RunDelayed(0.5f, () => calls.Add("never"));
        Assert.Empty(calls);

        host.Step();
        Assert.Equal(["next"], calls);
        a.SceneObject.Active = false; // This also deactivates a2.
        host.Step(1.1f);
        Assert.Equal(["next", "later"], calls);

        var frame = timer.WaitForEndOfFrame();
        Assert.False(frame.IsCompleted);
        host.Step();
        Assert.True(frame.IsCompleted);
    }

    [Fact]
    public void Meshes_are_combined_and_lose_invalid_numbers()
    {
        Mesh Triangle(float x) => new() { Vertices = [new(x, 1, 2), new(1, 0, 0), new(0, 1, 0)], Triangles = [0, 1, 2] };
        var (first, second) = (Triangle(float.NaN), Triangle(7));
        second.Normals = [Vector3.Up, Vector3.Up, Vector3.Up];

        var combined = new Mesh().Combine(mergeSubMeshes: false, [first, second]);
        Assert.Equal((2, 6, 6), (combined.SubMeshCount, combined.Vertices.Length, combined.Normals.Length));
        Assert.Equal(new Vector3(0, 1, 2), first.Vertices[0]);
        Assert.Equal([3, 4, 5], combined.GetTriangles(1));
        Assert.Equal(7, combined.Bounds.Max.x);
        Assert.Equal([0, 1, 2, 3, 4, 5], combined.Combine(mergeSubMeshes: true, [first, second]).GetTriangles(0));
    }
}
