using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Graphics;

/// <summary>Triangles that lie near each other and are drawn together.</summary>
/// <param name="Look">Null for all plain materials: they are drawn together, whatever their colours.</param>
/// <param name="Area">See <see cref="Overdraw.Area"/>.</param>
internal sealed record StageBatch(MaterialLook? Look, int Layer, Bounds Bounds, int Start, int Count, double Area);

/// <summary>The stage: everything in a level that stands still, ready for the graphics card.</summary>
internal sealed class StageGeometry
{
    public required List<StagePart> Parts { get; init; }
    public List<SurfaceVertex> Vertices { get; } = [];
    public List<int> Indices { get; } = [];
    public List<StageBatch> Batches { get; } = [];

    /// <summary>Whether there was too much to work out all edges, so that some are drawn plainly.</summary>
    public bool IsRough { get; set; }

    /// <summary>Simple bodies that throw the shadows.</summary>
    public List<System.Numerics.Vector3> CasterVertices { get; } = [];
    public List<int> CasterIndices { get; } = [];
}
