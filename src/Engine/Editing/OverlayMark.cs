using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Editing;

/// <summary>Something that the editor shows on top of the world, at the same size from any distance. Cameras don't draw it.</summary>
public abstract class OverlayMark : Component
{
    /// <summary>All marks that are enabled and whose objects are active.</summary>
    internal static List<OverlayMark> All { get; } = [];

    internal abstract void Draw(OverlayPen pen);

    protected override void OnEnable() => All.Add(this);

    protected override void OnDisable() => All.Remove(this);
}
