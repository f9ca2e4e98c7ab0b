using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>A place of the world where two colliders touch; the normal points towards the receiver of the report.</summary>
public readonly record struct TouchPoint(Vector3 Place, Vector3 Normal);
