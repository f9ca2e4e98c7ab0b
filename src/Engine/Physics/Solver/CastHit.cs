using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>What a cast met first.</summary>
/// <param name="Place">The point on the surface.</param>
/// <param name="Normal">Out of the surface, for rays and spheres alike.</param>
/// <param name="Distance">How far the ray or the sphere's centre had come.</param>
public readonly record struct CastHit(Collider Collider, Vector3 Place, Vector3 Normal, float Distance);
