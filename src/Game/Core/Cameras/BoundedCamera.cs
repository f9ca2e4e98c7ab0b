using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

/// <summary>Limits a top-down camera: its view must stay inside an area of the ground, and can't become smaller than a minimum.</summary>
public sealed class BoundedCamera : Component
{
    private const int X = 0;
    private const int Z = 2;

    /// <summary>Only the height of this object is used.</summary>
    public Transform? Ground;

    /// <summary>Part of the ground that may be visible. The y axis of the rectangle is the world's z axis.</summary>
    public Rect? Bounds;

    /// <summary>Minimum width and depth of the visible ground.</summary>
    public Vector2 MinimumCameraRect;

    private Vector3 validCameraPosition;

    /// <summary>Set when the visible ground becomes larger than the area, and cleared when it fits into the area again.</summary>
    private bool max;

    protected override void AfterUpdate()
    {
        if (Ground is not { IsAlive: true } || Bounds is not { } area)
            throw new InvalidOperationException("Ground or Bounds are not set. Script will not be executed.");

        KeepInside(GetGroundFrustumAABB(), area);
        validCameraPosition = Transform.Position;
    }

    /// <summary>Corrects the camera's position if the visible ground is too small or extends beyond the area.</summary>
    private void KeepInside(Rect view, Rect area)
    {
        if (view.width < MinimumCameraRect.x || view.height < MinimumCameraRect.y)
        {
            Transform.Position = validCameraPosition;
        }
        else if (view.width > area.width)
        {
            // The view is too wide: centre it along x, and align it as usual along z.
            CameraTooFarVertical(area);
            AlignVertically(view, area);
        }
        else if (view.height > area.height)
        {
            // The view is too deep: centre it along z, and align it as usual along x.
            CameraTooFarHorizontal(area);
            AlignHorizontally(view, area);
        }
        else
        {
            // The view fits, so the height isn't limited any more.
            max = false;
            AlignHorizontally(view, area);
            AlignVertically(view, area);
        }
    }

    /// <summary>Called when the view is wider than the area. Centres the camera along x.</summary>
    private void CameraTooFarVertical(Rect area) => CenterAndLimitHeight(X, area.Center.x);

    /// <summary>Called when the view is deeper than the area. Centres the camera along z.</summary>
    private void CameraTooFarHorizontal(Rect area) => CenterAndLimitHeight(Z, area.Center.y);

    /// <summary>Centres the camera on the area along one axis, and keeps it from rising higher than in the previous frame.</summary>
    private void CenterAndLimitHeight(int axis, float center)
    {
        // The first frame in which the view is too large isn't corrected. Its height is the limit for the next one.
        if (!max)
        {
            max = true;
            return;
        }

        var position = Transform.Position.y > validCameraPosition.y ? validCameraPosition : Transform.Position;
        position[axis] = center;
        Transform.Position = position;
    }

    private void AlignHorizontally(Rect view, Rect area) => Transform.AddX(OffsetToFit(view.XMin, view.XMax, area.XMin, area.XMax));

    private void AlignVertically(Rect view, Rect area) => Transform.AddZ(OffsetToFit(view.YMin, view.YMax, area.YMin, area.YMax));

    /// <summary>Returns the offset that moves the view into the area, or 0 if it's already inside.</summary>
    private static float OffsetToFit(float viewMin, float viewMax, float areaMin, float areaMax) =>
        viewMin < areaMin ? areaMin - viewMin : MathF.Min(areaMax - viewMax, 0);

    private Rect GetGroundFrustumAABB() => GetGroundFrustum() is { Length: > 0 } corners ? corners.ToRect() : default;

    /// <summary>Projects the corners of the viewport onto the ground. Leaves out corners whose ray doesn't hit the ground.</summary>
    private Vector2[] GetGroundFrustum()
    {
        var camera = GetComponent<Camera>()!;
        var ground = new Plane(Vector3.Up, Ground!.Position);
        Vector2[] corners = [Vector2.Zero, Vector2.Right, Vector2.One, Vector2.Up];
        var groundPoints = new List<Vector2>(corners.Length);
        foreach (var corner in corners)
            if (ground.Intersect(camera.ViewportPointToRay(corner)) is { } point) groundPoints.Add(point.FromXZ());
        return [.. groundPoints];
    }
}
