using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;

namespace Rollendra.Game.Race;

/// <summary>A joystick or four arrows in a player's corner, moved by a finger or the mouse.</summary>
public sealed class OnScreenControl : Component, IPointerDownHandler, IInitializePotentialDragHandler, IDragHandler, IPointerUpHandler
{
    /// <summary>In the order in which they came down, with their offsets from the middle of the control.</summary>
    private readonly List<(int Id, Vector2 Offset)> fingers = [];

    public CustomController Controller = null!;

    /// <summary>The part that follows the finger; null for arrows.</summary>
    public RectTransform? Knob;

    private RectTransform Rect => (RectTransform)Transform;

    public void OnInitializePotentialDrag(PointerEvent pointer) => pointer.UseDragThreshold = false;

    public void OnPointerDown(PointerEvent pointer) => Follow(pointer);

    public void OnDrag(PointerEvent pointer) => Follow(pointer);

    public void OnPointerUp(PointerEvent pointer)
    {
        fingers.RemoveAll(finger => finger.Id == pointer.PointerId);
        Steer();
    }

    protected override void OnDisable()
    {
        fingers.Clear();
        Steer();
    }

    /// <summary>Returns one of eight directions, always at full strength.</summary>
    public static Vector2 ArrowsAt(Vector2 fromCenter)
    {
        // Between two neighbouring arrows, there is an eighth of the circle that presses both.
        var tan = MathF.Tan(MathF.PI / 8);
        var (x, y) = (MathF.Abs(fromCenter.x), MathF.Abs(fromCenter.y));
        var isHorizontal = x > y * tan;
        var isVertical = y > x * tan;
        return new Vector2(isHorizontal ? MathF.Sign(fromCenter.x) : 0, isVertical ? MathF.Sign(fromCenter.y) : 0);
    }

    /// <summary>Remembers where the finger is now, and steers accordingly.</summary>
    private void Follow(PointerEvent pointer)
    {
        var position = Rect.InverseTransformPoint(pointer.Position);
        var finger = (pointer.PointerId, new Vector2(position.x, position.y) - Rect.Rect.Center);
        var index = fingers.FindIndex(known => known.Id == pointer.PointerId);
        if (index < 0) fingers.Add(finger);
        else fingers[index] = finger;
        Steer();
    }

    /// <summary>The first finger moves the knob; when it is lifted, the next one does. Several fingers can press arrows together.</summary>
    private void Steer()
    {
        if (Knob == null)
        {
            Controller.Set(fingers.Aggregate(Vector2.Zero, static (sum, finger) => sum + ArrowsAt(finger.Offset)));
            return;
        }

        // The knob never leaves its ring.
        var radius = Rect.Size.x / 2;
        var push = fingers.Count > 0 ? fingers[0].Offset / radius : Vector2.Zero;
        if (push.Length > 1) push = push.Normalized;
        Controller.Set(push);
        Knob!.AnchoredPosition = push * radius;
    }
}
