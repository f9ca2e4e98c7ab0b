using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Core;

public static partial class Utils
{
    /// <summary>
    /// Whether there is any collider on the same layer between two points. Casts rays in both directions, because a ray doesn't hit a
    /// collider in which it starts.
    /// </summary>
    public static bool IntersectsCollider(Collider? collider, Vector3 from, Vector3 to)
    {
        if (collider is not { IsAlive: true }) return false;
        var layer = 1u << collider.SceneObject.Layer;
        return Casts.Line(from, to, out _, layer, triggers: true) || Casts.Line(to, from, out _, layer, triggers: true);
    }

    /// <summary>Returns the first point that a ray from the position hits, or the position itself if it hits nothing.</summary>
    public static Vector3 ClampPosition(Vector3 position, Vector3 direction, uint layerMask) =>
        Casts.Ray(position, direction, out var hit, layers: layerMask) ? hit.Point : position;

    /// <summary>Decodes a PNG or JPEG image. Returns a small empty texture if the data is invalid.</summary>
    public static Texture2D BytesToTexture(byte[] bytes) => Texture2D.FromImage(bytes) ?? new Texture2D(2, 2);

    /// <summary>Reverses the winding order of all triangles, so that they face the other way.</summary>
    public static int[] FlipIndices(int[] indices)
    {
        var flipped = (int[])indices.Clone();
        for (var i = 0; i < flipped.Length; i += 3) (flipped[i + 1], flipped[i + 2]) = (flipped[i + 2], flipped[i + 1]);
        return flipped;
    }

    public static Vector3[] FlipNormals(Vector3[] normals) => Array.ConvertAll(normals, normal => normal.Flip());

    public static void ReloadScene() => SceneManager.Load(SceneManager.Active.Name);
}
