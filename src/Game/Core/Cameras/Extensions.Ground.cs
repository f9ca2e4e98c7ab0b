using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

public static partial class Extensions
{
    /// <summary>Projects a pixel of the screen onto the ground. Returns null if the ray doesn't hit the ground.</summary>
    public static Vector3? PointOnGround(this Camera camera, Vector2 screenPosition, Plane ground) =>
        ground.Intersect(camera.ScreenPointToRay(screenPosition));
}
