using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Core;

/// <summary>Calculates the bounds of an object and its children. Ignores parts of size 0.</summary>
public static partial class BoundsExtensions
{
    /// <summary>Returns the bounding box of all renderers in world space.</summary>
    public static Bounds GetCompositeRendererBounds(
        this SceneObject go, Func<Renderer, bool>? filter = null, bool includeInactive = true)
    {
        var renderers = go.GetComponentsInChildren<Renderer>(includeInactive).Where(renderer => filter?.Invoke(renderer) ?? true);
        return Join(renderers.Select(renderer => renderer.Bounds)) ?? default;
    }

    /// <summary>Returns the bounding box of all renderers in world space, except particles, whose bounds change all the time.</summary>
    /// <param name="ignore">Mask of layers to ignore.</param>
    public static Bounds GetCompositeBoundingBounds(this SceneObject go, uint? ignore = null)
    {
        return GetCompositeRendererBounds(go, renderer => !renderer.ShowsParticles && !IsIgnored(renderer));

        bool IsIgnored(Renderer renderer) => ignore is { } layers && layers.Contains(renderer.SceneObject.Layer);
    }

    public static Bounds GetCompositeColliderBounds(
        this SceneObject go, Func<Collider, bool>? filter = null, bool includeInactive = true)
    {
        var colliders = go.GetComponentsInChildren<Collider>(includeInactive).Where(collider => filter?.Invoke(collider) ?? true);
        return Join(colliders.Select(collider => collider.Bounds)) ?? default;
    }

    public static Bounds GetCompositeColliderBounds(this SceneObject[] go) =>
        Join(go.Select(item => GetCompositeColliderBounds(item))) ?? default;

    /// <summary>Returns the bounding box of all meshes in the object's local space.</summary>
    public static Bounds? GetLocalCompositeMeshBounds(this SceneObject go) =>
        Join(MeshesOf(go).Select(part => part.Transform.TransformBounds(go.Transform, part.Mesh.Bounds)));

    /// <param name="isSharedMesh">Has no effect, because meshes don't have to be copied for measuring.</param>
    public static Bounds GetCompositeMeshBounds(this SceneObject go, bool isSharedMesh = false) =>
        go.GetLocalCompositeMeshBounds() ?? default;

    /// <summary>Returns the world positions of the vertices of all meshes.</summary>
    /// <param name="isSharedMesh">Has no effect, because meshes don't have to be copied for reading.</param>
    public static Vector3[] GetWorldVertexPositions(this SceneObject go, bool isSharedMesh = false) =>
        [.. MeshesOf(go).SelectMany(part => part.Mesh.Vertices.Select(part.Transform.TransformPoint))];

    public static bool Contains(this uint mask, int layer) => (mask & 1u << layer) != 0;

    private static IEnumerable<(Transform Transform, Mesh Mesh)> MeshesOf(SceneObject go) =>
        go.GetComponentsInChildren<MeshFilter>(includeInactive: true)
            .Where(filter => filter.SharedMesh != null)
            .Select(filter => (filter.Transform, filter.SharedMesh!));

    /// <summary>Returns the bounding box of all boxes that have a size, or null if there are none.</summary>
    private static Bounds? Join(IEnumerable<Bounds> boxes)
    {
        var withSize = boxes.Where(box => !IsPoint(box)).ToList();
        return withSize.Count > 0 ? withSize.Encapsulate() : null;
    }

    private static bool IsPoint(Bounds box)
    {
        const float almostZero = 1e-10f;
        return (box.Max - box.Min).LengthSquared < almostZero;
    }
}
