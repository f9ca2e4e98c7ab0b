using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Physics;

/// <summary>The result of a ray cast or sphere cast. The normal points out of the collider.</summary>
public readonly record struct CastHit(Collider Collider, Vector3 Point, Vector3 Normal, float Distance);
