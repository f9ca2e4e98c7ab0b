using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>The point of a solid that lies nearest to a ball's centre.</summary>
/// <param name="Offset">From the centre to the point.</param>
/// <param name="Normal">Out of the solid, towards the centre.</param>
/// <param name="Distance">From the point to the centre; negative when the centre is inside.</param>
/// <param name="IsOnFace">Whether the point lies on a flat side, not on an edge or corner.</param>
internal readonly record struct SurfacePoint(Vector3 Offset, Vector3 Normal, float Distance, bool IsOnFace);
