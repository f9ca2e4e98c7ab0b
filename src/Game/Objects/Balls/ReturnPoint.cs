namespace Rollendra.Game.Objects;

/// <summary>Position at which a ball is revived, and the direction of gravity there.</summary>
public readonly record struct ReturnPoint(Vector3 Position, Vector3 Down);
