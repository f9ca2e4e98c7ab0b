using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Physics;

/// <summary>Where a cast met something; the normal points out of it.</summary>
public readonly record struct CastHit(Collider Collider, Vector3 Point, Vector3 Normal, float Distance);
