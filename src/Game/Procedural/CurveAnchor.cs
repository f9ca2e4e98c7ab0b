namespace Rollendra.Game.Procedural;

/// <summary>The path's position and direction at one of its steps, and the roll and size of the profile (the cross-section).</summary>
/// <param name="Plane">A vertical plane through the origin that contains the path's direction; its normal points sideways.</param>
/// <param name="Roll">In degrees about the path.</param>
/// <param name="Falloff">The scale of the profile: 1 is its full size.</param>
public readonly record struct CurveAnchor(Vector3 Point, Vector3 Direction, Plane Plane, float Roll, float Falloff);
