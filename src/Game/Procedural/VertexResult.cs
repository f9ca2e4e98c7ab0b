namespace Rollendra.Game.Procedural;

/// <summary>A corner of a grid. Where no corner of a grid has a normal, all follow from the triangles.</summary>
public record struct VertexResult(Vector3 Vertex, Vector2 Uv, Vector3 Normal = default);
