using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

public static partial class Extensions
{
    /// <summary>The point of the ground under a pixel, or null if the camera looks past the ground there.</summary>
    public static Vector3? PointOnGround(this Camera camera, Vector2 screenPosition, Plane ground) =>
        ground.Intersect(camera.ScreenPointToRay(screenPosition));
}
