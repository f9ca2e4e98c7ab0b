namespace Rollendra.Game.Procedural;

/// <summary>Where a path passes one of its steps.</summary>
/// <param name="Plane">Upright through the origin, along the path; its normal points sideways.</param>
/// <param name="Roll">In degrees about the path.</param>
/// <param name="Falloff">How much of the profile's size is left.</param>
public readonly record struct CurveAnchor(Vector3 Point, Vector3 Direction, Plane Plane, float Roll, float Falloff);
