namespace Rollendra.Engine.Physics.Solver;

/// <summary>What a ball is tested against: one triangle of a mesh, or a whole solid of any other shape.</summary>
/// <param name="Triangle">Index of the triangle in the mesh, or -1 for a whole solid.</param>
internal readonly record struct Piece(Solid Solid, int Triangle = -1);
