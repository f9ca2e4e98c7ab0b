namespace Rollendra.Game.Objects;

/// <summary>Where a ball comes back, and which way it falls there.</summary>
public readonly record struct ReturnPoint(Vector3 Position, Vector3 Down);
