using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

/// <summary>Moves a camera that looks down so that the ground it sees stays within an area and never gets too small.</summary>
public sealed class BoundedCamera : Component
{
    private const int X = 0;
    private const int Z = 2;

    /// <summary>Gives the height of the ground.</summary>
    public Transform? Ground;

    /// <summary>The area that may be seen; its y runs along the world's z.</summary>
    public Rect? Bounds;

    /// <summary>The least width and depth of the ground in view.</summary>
    public Vector2 MinimumCameraRect;

    private Vector3 validCameraPosition;

    /// <summary>Whether the view was already larger than the area in an earlier frame.</summary>
    private bool max;

    protected override void AfterUpdate()
    {
        if (Ground is not { IsAlive: true } || Bounds is not { } area)
            throw new InvalidOperationException("Ground or Bounds are not set. Script will not be executed.");

        KeepInside(GetGroundFrustumAABB(), area);
        validCameraPosition = Transform.Position;
    }

    /// <summary>Corrects the camera's position if it sees too little of the ground, or any ground outside the area.</summary>
    private void KeepInside(Rect view, Rect area)
    {
        if (view.width < MinimumCameraRect.x || view.height < MinimumCameraRect.y)
        {
            Transform.Position = validCameraPosition;
        }
        else if (view.width > area.width)
        {
            CameraTooFarVertical(area);
            AlignVertically(view, area);
        }
        else if (view.height > area.height)
        {
            CameraTooFarHorizontal(area);
            AlignHorizontally(view, area);
        }
        else
        {
            max = false;
            AlignHorizontally(view, area);
            AlignVertically(view, area);
        }
    }

    /// <summary>Called when the view is wider than the area.</summary>
    private void CameraTooFarVertical(Rect area) => HoldInMiddle(X, area.Center.x);

    /// <summary>Called when the view is deeper than the area.</summary>
    private void CameraTooFarHorizontal(Rect area) => HoldInMiddle(Z, area.Center.y);

    /// <summary>
    /// From the second frame with too large a view on, centres the camera on the area along this axis, and lets it rise no further.
    /// </summary>
    private void HoldInMiddle(int axis, float middle)
    {
        if (max)
        {
            var position = Transform.Position.y > validCameraPosition.y ? validCameraPosition : Transform.Position;
            position[axis] = middle;
            Transform.Position = position;
        }

        max = true;
    }

    private void AlignHorizontally(Rect view, Rect area) => Transform.AddX(ShiftInto(view.XMin, view.XMax, area.XMin, area.XMax));

    private void AlignVertically(Rect view, Rect area) => Transform.AddZ(ShiftInto(view.YMin, view.YMax, area.YMin, area.YMax));

    /// <summary>How far the view has to move so that it lies within the area; 0 if it does already.</summary>
    private static float ShiftInto(float seenMin, float seenMax, float areaMin, float areaMax) =>
        seenMin < areaMin ? areaMin - seenMin : MathF.Min(areaMax - seenMax, 0);

    private Rect GetGroundFrustumAABB() => GetGroundFrustum() is { Length: > 0 } corners ? corners.ToRect() : default;

    /// <summary>The points at which the view's corners meet the ground. A corner that looks past the ground is left out.</summary>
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
