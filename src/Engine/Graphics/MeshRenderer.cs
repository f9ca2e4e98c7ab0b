using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws the mesh of the filter on the same object, part i with material i.</summary>
public sealed class MeshRenderer : Renderer
{
    private MeshFilter? filter;

    /// <summary>
    /// For objects that keep moving, with rests in between. They never join the stage (the still geometry of a level), because it would
    /// have to be gathered again each time they move.
    /// </summary>
    public bool KeepsMoving;

    /// <summary>The part of the stage that shows this renderer; null if the renderer is drawn on its own.</summary>
    internal StagePart? OnStage;

    /// <summary>The mesh to draw; the filter may be added later than the renderer.</summary>
    internal Mesh? Mesh
    {
        get
        {
            if (filter is not { IsAlive: true }) filter = GetComponent<MeshFilter>();
            return filter?.SharedMesh is { IsAlive: true } mesh ? mesh : null;
        }
    }

    /// <summary>Marks all mesh renderers of an object and its children as <see cref="KeepsMoving"/>.</summary>
    public static void MarkAsMoving(Transform thing)
    {
        foreach (var renderer in thing.GetComponentsInChildren<MeshRenderer>()) renderer.KeepsMoving = true;
    }

    public override Bounds Bounds => Mesh is { } mesh ? Transform.BoundsInWorld(mesh.Bounds) : new Bounds(Transform.Position, Vector3.Zero);
}
