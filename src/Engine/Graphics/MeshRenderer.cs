using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>Draws the mesh of the filter on the same object, part i with material i.</summary>
public sealed class MeshRenderer : Renderer
{
    private MeshFilter? filter;

    /// <summary>It keeps moving, with rests in between: gathering it with what stands still would be work without end.</summary>
    public bool Restless;

    /// <summary>Its share of the gathered stage, by which it is drawn; null when it is drawn for itself.</summary>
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

    /// <summary>Makes all that is drawn of a thing and its children <see cref="Restless"/>.</summary>
    public static void MarkRestless(Transform thing)
    {
        foreach (var renderer in thing.GetComponentsInChildren<MeshRenderer>()) renderer.Restless = true;
    }

    public override Bounds Bounds => Mesh is { } mesh ? Transform.BoundsInWorld(mesh.Bounds) : new Bounds(Transform.Position, Vector3.Zero);
}
