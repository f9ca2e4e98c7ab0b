using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Templates;

/// <summary>A model of an enemy, machine or prop, joined from simple shapes. All objects that show it share one mesh.</summary>
internal sealed class Toy(string name)
{
    private readonly MeshJoiner joiner = new();
    private readonly List<Material> materials = [];

    public Mesh Mesh => field ??= joiner.Join(name);

    /// <param name="rotation">In degrees.</param>
    public Toy Add(Material material, Mesh shape, Vector3 position = default, Vector3 rotation = default, Vector3? size = null) =>
        Add(material, shape, position, Quaternion.Euler(rotation), size);

    public Toy Add(Material material, Mesh shape, Vector3 position, Quaternion rotation, Vector3? size = null)
    {
        if (!materials.Contains(material)) materials.Add(material);
        joiner.Add(shape, position, rotation, size, materials.IndexOf(material));
        return this;
    }

    /// <summary>Adds the shape and its mirror image at the opposite x coordinate.</summary>
    public Toy AddPair(Material material, Mesh shape, Vector3 position, Vector3 rotation = default, Vector3? size = null) =>
        Add(material, shape, position, rotation, size)
            .Add(material, shape, position with { x = -position.x }, new Vector3(rotation.x, -rotation.y, -rotation.z), size);

    /// <summary>Adds copies of the shape at equal angles around the y axis.</summary>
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

    /// <summary>Creates an object that shows the model and doesn't move.</summary>
    public MeshRenderer CreateStatic(Transform? parent, Vector3 position = default)
    {
        var renderer = ToyParts.CreatePart(name, parent, Mesh, [.. materials]);
        renderer.Transform.LocalPosition = position;
        return renderer;
    }

    /// <summary>Creates an object that shows the model and moves during the game.</summary>
    public Transform CreateMoving(Transform? parent, Vector3 position = default)
    {
        var renderer = CreateStatic(parent, position);
        renderer.KeepsMoving = true;
        return renderer.Transform;
    }
}
