using Rollendra.Engine.Graphics;
using Rollendra.Engine.Input;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Core;

/// <summary>Raises an event when the left mouse button is pressed on a collider, with the world position that was hit.</summary>
public sealed class TouchInWorld : Component
{
    public delegate void OnTouchHandler(Vector3 worldPosition);

    public event OnTouchHandler? OnTouch;

    protected override void Update()
    {
        if (OnTouch is { } listeners && Mouse.WentDown(MouseButton.Left) && hitGround(Mouse.Position, out var hit)) listeners(hit.Point);
    }

    private static bool hitGround(Vector2 screenPosition, out CastHit hit)
    {
        hit = default;
        if (Camera.Main is not { } camera) return false;
        var ray = camera.ScreenPointToRay(screenPosition);
        return Casts.Ray(ray.origin, ray.direction, out hit);
    }
}
