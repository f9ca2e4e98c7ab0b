using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Matrix4x4 = System.Numerics.Matrix4x4;

namespace Rollendra.Engine.Editing;

/// <summary>Measures the box that fits an object and all below it, along the object's own axes and in its own units.</summary>
public static class ObjectBox
{
    /// <summary>Null if the object has no extent. Drawing aids only count if the object has nothing else.</summary>
    public static Bounds? Measure(SceneObject item)
    {
        if (item.GetComponent<BoxCollider>() is { IsTrigger: true } volume) return new Bounds(volume.Center, volume.Size);

        Bounds? box = null;
        Add(item.Transform, Matrix4x4.Identity, withAids: false, ref box);
        if (box is null) Add(item.Transform, Matrix4x4.Identity, withAids: true, ref box);
        return box;
    }

    /// <summary>The first, second and third bit of i tell whether the corner lies at the high end of x, y and z.</summary>
    internal static Vector3 Corner(Bounds box, int i) =>
        box.center + Vector3.Scale(box.extents, new Vector3((i & 1) * 2 - 1, (i & 2) - 1, (i & 4) / 2 - 1));

    /// <summary>The box that a renderer fills, in the local space of its object; null for lines and particles.</summary>
    internal static Bounds? ShapeOf(Component component) => component switch
    {
        MeshRenderer { Running: true, Mesh: { Vertices.Length: > 0 } mesh } => mesh.Bounds,
        MarbleRenderer { Running: true } marble => new Bounds(Vector3.Zero, Vector3.One * (2 * marble.Radius)),
        WorldText { Running: true } text => new Bounds(Vector3.Zero, text.Size),
        _ => null,
    };

    private static void Add(Transform at, in Matrix4x4 toRoot, bool withAids, ref Bounds? box)
    {
        var item = at.SceneObject;
        if (!item.Active || (!withAids && item.GetComponent<IDrawingAid>() is not null)) return;

        for (var i = 0; i < item.Components.Count; i++)
        {
            var component = item.Components[i];
            var isVolume = component is BoxCollider { IsTrigger: true }
                && item.GetComponent<ISelectionListener>()?.OnCanBeSelected() == true;
            var shape = isVolume && component is BoxCollider volume ? new Bounds(volume.Center, volume.Size) : ShapeOf(component);
            if (shape is { } part) Include(part, toRoot, ref box);
            if (!withAids || component is not LineRenderer { Running: true, InLocalSpace: true } line) continue;
            foreach (var point in line.Points) Include(new Bounds(point, Vector3.Zero), toRoot, ref box);
        }

        for (var i = 0; i < at.ChildCount; i++)
        {
            var child = at.GetChild(i);
            var local = Matrix4x4.CreateScale(child.LocalScale) * Matrix4x4.CreateFromQuaternion(child.LocalRotation);
            local.Translation = child.LocalPosition;
            Add(child, local * toRoot, withAids, ref box);
        }
    }

    private static void Include(Bounds part, in Matrix4x4 toRoot, ref Bounds? box)
    {
        var half = Abs(toRoot.M11, toRoot.M12, toRoot.M13) * part.extents.x
            + Abs(toRoot.M21, toRoot.M22, toRoot.M23) * part.extents.y
            + Abs(toRoot.M31, toRoot.M32, toRoot.M33) * part.extents.z;
        var whole = new Bounds(System.Numerics.Vector3.Transform(part.center, toRoot), half * 2);
        if (box is { } known) whole.Encapsulate(known);
        box = whole;

        static Vector3 Abs(float x, float y, float z) => new(MathF.Abs(x), MathF.Abs(y), MathF.Abs(z));
    }
}
