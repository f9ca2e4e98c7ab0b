using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Templates;

/// <summary>
/// A part of a toy (a figure, machine or prop in a level), joined from simple shapes. All objects that show the part share one mesh.
/// </summary>
internal sealed class Toy(string name)
{
    private readonly MeshJoiner joiner = new();
    private readonly List<Material> materials = [];

    private Mesh Mesh => field ??= joiner.Join(name);

    /// <param name="rotation">In degrees.</param>
    public Toy Add(Material material, Mesh shape, Vector3 position = default, Vector3 rotation = default, Vector3? size = null) =>
        Add(material, shape, position, Quaternion.Euler(rotation), size);

    public Toy Add(Material material, Mesh shape, Vector3 position, Quaternion rotation, Vector3? size = null)
    {
        if (!materials.Contains(material)) materials.Add(material);
        joiner.Add(shape, position, rotation, size, materials.IndexOf(material));
        return this;
    }

    /// <summary>Adds the shape and its mirror image on the other side of the y-z plane.</summary>
    public Toy AddPair(Material material, Mesh shape, Vector3 position, Vector3 rotation = default, Vector3? size = null) =>
        Add(material, shape, position, rotation, size)
            .Add(material, shape, position with { x = -position.x }, new Vector3(rotation.x, -rotation.y, -rotation.z), size);

    /// <summary>Adds the shape several times, evenly round the y axis.</summary>
    public Toy AddAround(
        int count, Material material, Mesh shape, Vector3 position = default, Vector3 rotation = default, float firstAngle = 0)
    {
        for (var i = 0; i < count; i++)
        {
            var around = Quaternion.AngleAxis(firstAngle + 360f * i / count, Vector3.Up);
            Add(material, shape, around * position, around * Quaternion.Euler(rotation));
        }

        return this;
    }

    /// <summary>Makes a new object that shows the part and stays where it is.</summary>
    public MeshRenderer CreateStatic(Transform? parent, Vector3 position = default)
    {
        var renderer = ToyParts.CreatePart(name, parent, Mesh, [.. materials]);
        renderer.Transform.LocalPosition = position;
        return renderer;
    }

    /// <summary>Makes a new object that shows the part and will move.</summary>
    public Transform CreateMoving(Transform? parent, Vector3 position = default)
    {
        var renderer = CreateStatic(parent, position);
        renderer.KeepsMoving = true;
        return renderer.Transform;
    }
}
