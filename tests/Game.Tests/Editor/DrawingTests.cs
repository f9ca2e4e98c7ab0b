/*
 * Checks the shapes that the editor draws as aids: circles, solid meshes and the range of a lamp.
 * The gizmos are built directly on an empty object, while the lamp needs a TestLevel that is built
 * once as for the editor and once as for the game.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Editor;
using Rollendra.Game.Tests.Blocks;
using Xunit;

namespace Rollendra.Game.Tests.Editor;

public sealed class DrawingTests : IDisposable
{
    private readonly TestLevel level = new();

    public void Dispose() => level.Dispose();

    /// <summary>
    /// There are 12 points per unit of radius. A tiny circle gets none, and a huge one stops at
    /// 1200 instead of overflowing the count.
    /// </summary>
    [Theory]
    [InlineData(1, 12)]
    [InlineData(0.5f, 6)]
    [InlineData(0.1f, 0)]
    [InlineData(1e30f, 1200)]
    public void Larger_circles_have_more_points(float radius, int points)
    {
        var circle = new CircleGizmo(new SceneObject().Transform);
        circle.SetParam("radius", radius);
        Assert.Equal(points, circle.GameObject.GetComponent<LineRenderer>()!.Points.Length);
    }

    [Fact]
    public void A_cylinder_faces_outwards_and_unknown_shapes_are_refused()
    {
        var gizmo = new MeshGizmo(new SceneObject().Transform);
        gizmo.SetParam("mesh", "cylinder");
        var mesh = gizmo.GameObject.GetComponent<MeshFilter>()!.SharedMesh!;
        // The cylinder surrounds its origin, so a normal that points inwards would give a negative
        // product.
        Assert.All(mesh.Vertices.Zip(mesh.Normals), corner => Assert.True(Vector3.Dot(corner.First, corner.Second) > 0.49f));
        Assert.Throws<ArgumentException>(() => gizmo.SetParam("mesh", "teapot"));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_lamp_shows_its_range_only_in_the_editor(bool forEditor)
    {
        level.WithBlocks(""" "GUID": "a", "ID": "Light", "Attributes": { "light_0_range": "7" } """).Build(forEditor);
        level.Host.Step();
        var widths = level.Find("a").GetComponentsInChildren<MeshRenderer>().Select(haze => haze.Transform.LocalScale.x);
        // The haze is as wide as the range of 7. Outside the editor, the lamp has no mesh at all.
        Assert.Equal(forEditor ? [7f] : [], widths);
    }
}
