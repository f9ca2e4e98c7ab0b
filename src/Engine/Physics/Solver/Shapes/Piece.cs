namespace Rollendra.Engine.Physics.Solver;

/// <summary>What a ball can touch at one place: a whole solid, or one triangle of a mesh.</summary>
/// <param name="Triangle">The triangle's index in the mesh, or -1 for a whole solid.</param>
internal readonly record struct Piece(Solid Solid, int Triangle = -1);
