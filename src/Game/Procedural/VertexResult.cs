namespace Rollendra.Game.Procedural;

/// <summary>A corner of a grid. If no corner of the grid has a normal, the normals are calculated from the triangles.</summary>
public record struct VertexResult(Vector3 Vertex, Vector2 Uv, Vector3 Normal = default);
