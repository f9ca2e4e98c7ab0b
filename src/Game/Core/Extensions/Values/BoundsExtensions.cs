using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Core;

/// <summary>Measures whole trees of objects by the boxes of their parts. Parts without size don't count.</summary>
public static class BoundsExtensions
{
    /// <summary>The box in the world round everything shown.</summary>
    public static Bounds GetCompositeRendererBounds(this SceneObject go, Func<Renderer, bool>? filter = null, bool includeInactive = true) =>
        Join(go.GetComponentsInChildren<Renderer>(includeInactive).Where(part => filter?.Invoke(part) ?? true).Select(part => part.Bounds));

    /// <summary>The box in the world round everything solid that is shown: particles come and go and don't count.</summary>
    /// <param name="ignore">Layers that are left out.</param>
    public static Bounds GetCompositeBoundingBounds(this SceneObject go, uint? ignore = null) =>
        GetCompositeRendererBounds(go, part => !part.ShowsParticles && !(ignore is { } layers && layers.Contains(part.SceneObject.Layer)));

    public static Bounds GetCompositeColliderBounds(this SceneObject go, Func<Collider, bool>? filter = null, bool includeInactive = true) =>
        Join(go.GetComponentsInChildren<Collider>(includeInactive).Where(part => filter?.Invoke(part) ?? true).Select(part => part.Bounds));

    public static Bounds GetCompositeColliderBounds(this SceneObject[] go) => Join(go.Select(item => GetCompositeColliderBounds(item)));

    /// <summary>Whether a set of layers holds the layer.</summary>
    public static bool Contains(this uint mask, int layer) => (mask & 1u << layer) != 0;

    private static Bounds Join(IEnumerable<Bounds> boxes)
    {
        Bounds? whole = null;
        foreach (var box in boxes)
        {
            if ((box.Max - box.Min).LengthSquared < 1e-10f) continue;
            if (whole is { } known)
            {
                known.Encapsulate(box);
                whole = known;
            }
            else
            {
                whole = box;
            }
        }

        return whole ?? default;
    }
}
