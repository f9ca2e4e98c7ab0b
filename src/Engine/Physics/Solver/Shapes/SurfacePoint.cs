using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>The point on the surface of a solid that is nearest to a ball's centre.</summary>
/// <param name="Offset">The point relative to the ball's centre.</param>
/// <param name="Normal">Points out of the solid.</param>
/// <param name="Distance">Distance between point and centre. Negative if the centre is inside the solid.</param>
/// <param name="IsOnFace">Whether the point is on a flat side, not on an edge or corner.</param>
internal readonly record struct SurfacePoint(Vector3 Offset, Vector3 Normal, float Distance, bool IsOnFace);
