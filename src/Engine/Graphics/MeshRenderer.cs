using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws the mesh of the <see cref="MeshFilter"/> on the same object, each submesh with the material of the same index.</summary>
public sealed class MeshRenderer : Renderer
{
    private MeshFilter? filter;

    /// <summary>
    /// Set for objects that move now and then. They never join the stage (a level's static geometry), because it would have to be rebuilt
    /// each time they move.
    /// </summary>
    public bool KeepsMoving;

    /// <summary>Set for objects that will leave their place and open a hole there. The stage then includes the walls of the hole.</summary>
    public bool LeavesHole;

    /// <summary>
    /// Set for objects that may appear during a race. Only boxes have bevels before they join the stage. The edges of other objects stay
    /// sharp, so that they don't change when that happens, and so that no gap opens before the next piece of a growing track.
    /// </summary>
    public bool HasSharpEdges;

    /// <summary>This renderer's part of the stage. Null if the renderer is drawn separately.</summary>
    internal StagePart? StagePart;

    /// <summary>The mesh to draw. The filter is looked up lazily, because it may be added after the renderer.</summary>
    internal Mesh? Mesh
    {
        get
        {
            if (filter is not { IsAlive: true }) filter = GetComponent<MeshFilter>();
            return filter?.SharedMesh is { IsAlive: true } mesh ? mesh : null;
        }
    }

    /// <summary>Sets <see cref="KeepsMoving"/> on all mesh renderers of an object and its children.</summary>
    public static void MarkAsMoving(Transform thing)
    {
        foreach (var renderer in thing.GetComponentsInChildren<MeshRenderer>()) renderer.KeepsMoving = true;
    }

    public override Bounds Bounds => Mesh is { } mesh ? Transform.BoundsInWorld(mesh.Bounds) : new Bounds(Transform.Position, Vector3.Zero);
}
