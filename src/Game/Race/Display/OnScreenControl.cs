using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;

namespace Rollendra.Game.Race;

/// <summary>A virtual joystick or d-pad on the screen, controlled by touch or with the mouse.</summary>
public sealed class OnScreenControl : Component, IPointerDownHandler, IInitializePotentialDragHandler, IDragHandler, IPointerUpHandler
{
    /// <summary>The fingers on the control, with their offsets from its middle. Ordered by the start of the touch.</summary>
    private readonly List<(int Id, Vector2 Offset)> fingers = [];

    public CustomController Controller = null!;

    /// <summary>The joystick's knob, which follows the finger. Null for a d-pad.</summary>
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

    /// <summary>Returns the direction of the d-pad at the given offset from its middle: one of eight directions.</summary>
    public static Vector2 ArrowsAt(Vector2 fromCenter)
    {
        // Each of the eight directions covers an eighth of the circle. The diagonal ones press two arrows.
        var tan = MathF.Tan(MathF.PI / 8);
        var (x, y) = (MathF.Abs(fromCenter.x), MathF.Abs(fromCenter.y));
        var isHorizontal = x > y * tan;
        var isVertical = y > x * tan;
        return new Vector2(isHorizontal ? MathF.Sign(fromCenter.x) : 0, isVertical ? MathF.Sign(fromCenter.y) : 0);
    }

    /// <summary>Updates the position of the finger and the control's input.</summary>
    private void Follow(PointerEvent pointer)
    {
        var position = Rect.InverseTransformPoint(pointer.Position);
        var finger = (pointer.PointerId, new Vector2(position.x, position.y) - Rect.Rect.Center);
        var index = fingers.FindIndex(known => known.Id == pointer.PointerId);
        if (index < 0) fingers.Add(finger);
        else fingers[index] = finger;
        Steer();
    }

    /// <summary>Updates the controller. A joystick follows the first finger, while a d-pad combines the input of all fingers.</summary>
    private void Steer()
    {
        if (Knob == null)
        {
            Controller.Set(fingers.Aggregate(Vector2.Zero, static (sum, finger) => sum + ArrowsAt(finger.Offset)));
            return;
        }

        // Keep the knob inside the ring.
        var radius = Rect.Size.x / 2;
        var push = fingers.Count > 0 ? fingers[0].Offset / radius : Vector2.Zero;
        if (push.Length > 1) push = push.Normalized;
        Controller.Set(push);
        Knob!.AnchoredPosition = push * radius;
    }
}
