using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Matrix4x4 = System.Numerics.Matrix4x4;

namespace Rollendra.Engine.Editing;

/// <summary>Measures the box that fits an object and all below it, along the object's own axes and in its own units.</summary>
public static class ObjectBox
{
    /// <summary>
    /// Returns the box round everything that an object shows, in its local space, or null if it shows nothing. Drawing aids only count if
    /// there is nothing else.
    /// </summary>
    public static Bounds? Measure(SceneObject item)
    {
        // If the object has a trigger volume, this is its box, whatever else the object shows.
        if (item.GetComponent<BoxCollider>() is { IsTrigger: true } volume) return new Bounds(volume.Center, volume.Size);

        Bounds? box = null;
        Add(item.Transform, Matrix4x4.Identity, includeAids: false, ref box);
        if (box is null) Add(item.Transform, Matrix4x4.Identity, includeAids: true, ref box);
        return box;
    }

    /// <summary>Returns one of the eight corners.</summary>
    /// <param name="corner">From 0 to 7. Bit 0 is set if the corner is at the upper end of x, bit 1 for y, and bit 2 for z.</param>
    internal static Vector3 Corner(Bounds box, int corner)
    {
        var x = (corner & 1) != 0 ? 1 : -1;
        var y = (corner & 2) != 0 ? 1 : -1;
        var z = (corner & 4) != 0 ? 1 : -1;
        return box.center + Vector3.Scale(box.extents, new Vector3(x, y, z));
    }

    /// <summary>The box that a renderer fills, in the local space of its object; null for lines and particles.</summary>
    internal static Bounds? ShapeOf(Component component) => component switch
    {
        MeshRenderer { Running: true, Mesh: { Vertices.Length: > 0 } mesh } => mesh.Bounds,
        MarbleRenderer { Running: true } marble => new Bounds(Vector3.Zero, Vector3.One * (2 * marble.Radius)),
        WorldText { Running: true } text => new Bounds(Vector3.Zero, text.Size),
        _ => null,
    };

    /// <summary>Enlarges the box by everything that an object and its children show.</summary>
    private static void Add(Transform transform, in Matrix4x4 toRoot, bool includeAids, ref Bounds? box)
    {
        var item = transform.SceneObject;
        if (!item.Active || (!includeAids && item.GetComponent<IDrawingAid>() is not null)) return;

        for (var i = 0; i < item.Components.Count; i++)
        {
            var component = item.Components[i];
            var shape = SelectableVolume(component) ?? ShapeOf(component);
            if (shape is { } part) Include(part, toRoot, ref box);

            // Lines are treated as drawing aids.
            if (includeAids && component is LineRenderer { Running: true, InLocalSpace: true } line)
                foreach (var point in line.Points) Include(new Bounds(point, Vector3.Zero), toRoot, ref box);
        }

        for (var i = 0; i < transform.ChildCount; i++)
        {
            var child = transform.GetChild(i);
            var local = Matrix4x4.CreateScale(child.LocalScale) * Matrix4x4.CreateFromQuaternion(child.LocalRotation);
            local.Translation = child.LocalPosition;
            Add(child, local * toRoot, includeAids, ref box);
        }
    }

    /// <summary>The box of a trigger, if its object can be selected; otherwise null.</summary>
    private static Bounds? SelectableVolume(Component component)
    {
        if (component is not BoxCollider { IsTrigger: true } volume) return null;
        var canBeSelected = component.GetComponent<ISelectionListener>()?.OnCanBeSelected() == true;
        return canBeSelected ? new Bounds(volume.Center, volume.Size) : null;
    }

    /// <summary>Enlarges the box to include a part of the measured object.</summary>
    /// <param name="toRoot">Transforms the part from its own local space to that of the measured object.</param>
    private static void Include(Bounds part, in Matrix4x4 toRoot, ref Bounds? box)
    {
        // The axis-aligned box round a rotated one: its extents are the sums of the absolute values of the three rotated half edges.
        var extents = Abs(toRoot.M11, toRoot.M12, toRoot.M13) * part.extents.x
            + Abs(toRoot.M21, toRoot.M22, toRoot.M23) * part.extents.y
            + Abs(toRoot.M31, toRoot.M32, toRoot.M33) * part.extents.z;
        var newBox = new Bounds(System.Numerics.Vector3.Transform(part.center, toRoot), extents * 2);
        if (box is { } oldBox) newBox.Encapsulate(oldBox);
        box = newBox;

        static Vector3 Abs(float x, float y, float z) => new(MathF.Abs(x), MathF.Abs(y), MathF.Abs(z));
    }
}
