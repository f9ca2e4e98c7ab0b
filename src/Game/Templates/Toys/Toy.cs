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

    /// <param name="turn">In degrees.</param>
    public Toy Add(Material material, Mesh shape, Vector3 at = default, Vector3 turn = default, Vector3? size = null) =>
        Add(material, shape, at, Quaternion.Euler(turn), size);

    public Toy Add(Material material, Mesh shape, Vector3 at, Quaternion turn, Vector3? size = null)
    {
        if (!materials.Contains(material)) materials.Add(material);
        joiner.Add(shape, at, turn, size, materials.IndexOf(material));
        return this;
    }

    /// <summary>Adds the shape and its mirror image on the other side of the y-z plane.</summary>
    public Toy AddPair(Material material, Mesh shape, Vector3 at, Vector3 turn = default, Vector3? size = null) =>
        Add(material, shape, at, turn, size).Add(material, shape, at with { x = -at.x }, new Vector3(turn.x, -turn.y, -turn.z), size);

    /// <summary>Adds the shape several times, evenly round the y axis.</summary>
    public Toy AddAround(int count, Material material, Mesh shape, Vector3 at = default, Vector3 turn = default, float firstAngle = 0)
    {
        for (var i = 0; i < count; i++)
        {
            var around = Quaternion.AngleAxis(firstAngle + 360f * i / count, Vector3.Up);
            Add(material, shape, around * at, around * Quaternion.Euler(turn));
        }

        return this;
    }

    /// <summary>Shows the part on a new object that stays where it is.</summary>
    public MeshRenderer Stand(Transform? parent, Vector3 at = default)
    {
        var renderer = ToyParts.Part(name, parent, Mesh, [.. materials]);
        renderer.Transform.LocalPosition = at;
        return renderer;
    }

    /// <summary>Shows the part on a new object that will move.</summary>
    public Transform Hang(Transform? parent, Vector3 at = default)
    {
        var renderer = Stand(parent, at);
        renderer.Restless = true;
        return renderer.Transform;
    }
}
