using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Procedural;

/// <summary>Puts meshes together.</summary>
internal static class MeshParts
{
    /// <summary>All parts of all meshes as one part.</summary>
    public static Mesh Merge(params IEnumerable<Mesh> meshes) => new Mesh().Combine(mergeSubMeshes: true, [.. meshes]);

    /// <summary>Each mesh as a part of its own, for a material of its own, even an empty one.</summary>
    public static Mesh Stack(params IEnumerable<Mesh> meshes) => new Mesh().Combine(mergeSubMeshes: false, [.. meshes]);
}
