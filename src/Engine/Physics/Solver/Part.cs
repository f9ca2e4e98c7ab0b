using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>A solid or trigger that is attached to a body, with its pose in the body's local space.</summary>
internal readonly record struct Part(Solid Solid, Vector3 Position, Quaternion Rotation);
