using System.Numerics;

namespace Rollendra.Engine.Physics.Solver;

/// <summary>A solid or trigger that a body carries along, with its place in the body's own space.</summary>
internal readonly record struct Part(Solid Solid, Vector3 Position, Quaternion Rotation);
