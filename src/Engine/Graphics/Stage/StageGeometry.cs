using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Graphics;

/// <summary>Triangles that lie near each other and are drawn together.</summary>
/// <param name="Look">Null for plain materials, which are drawn together whatever their colours are.</param>
/// <param name="Area">See <see cref="Overdraw.Area"/>.</param>
internal sealed record StageBatch(MaterialLook? Look, int Layer, Bounds Bounds, int Start, int Count, double Area);

/// <summary>The vertices and indices of the stage (the still geometry of a level), ready for upload.</summary>
internal sealed class StageGeometry
{
    public required List<StagePart> Parts { get; init; }
    public List<SurfaceVertex> Vertices { get; } = [];
    public List<int> Indices { get; } = [];
    public List<StageBatch> Batches { get; } = [];

    /// <summary>Whether the budget for bevels ran out. Some edges then lack a bevel, or have one where they touch another object.</summary>
    public bool HasRoughEdges { get; set; }

    /// <summary>Simplified geometry that casts the shadows.</summary>
    public List<System.Numerics.Vector3> CasterVertices { get; } = [];
    public List<int> CasterIndices { get; } = [];
}
