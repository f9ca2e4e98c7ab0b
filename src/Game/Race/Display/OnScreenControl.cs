using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;

namespace Rollendra.Game.Race;

/// <summary>A joystick or four arrows in a player's corner, moved by a finger or the mouse.</summary>
public sealed class OnScreenControl : Component, IPointerDownHandler, IInitializePotentialDragHandler, IDragHandler, IPointerUpHandler
{
    /// <summary>More important than the race, which hides the cursor.</summary>
    private const int CursorPriority = 2;

    public CustomController Controller = null!;

    /// <summary>The part that follows the finger. Arrows have none.</summary>
    public RectTransform? Knob;

    private RectTransform Rect => (RectTransform)Transform;

    public void OnInitializePotentialDrag(PointerEvent pointer) => pointer.UseDragThreshold = false;

    public void OnPointerDown(PointerEvent pointer) => Follow(pointer.Position);

    public void OnDrag(PointerEvent pointer) => Follow(pointer.Position);

    public void OnPointerUp(PointerEvent pointer) => LetGo();

    protected override void OnEnable() => CursorManager.Instance?.Add(SceneObject, CursorPriority, cursorVisble: true);

    protected override void OnDisable()
    {
        CursorManager.Instance?.Remove(SceneObject);
        LetGo();
    }

    /// <summary>Eight directions, always with full push.</summary>
    public static Vector2 ArrowsAt(Vector2 fromCenter)
    {
        // Between two arrows lies an eighth of the circle that presses both.
        var tan = MathF.Tan(MathF.PI / 8);
        var (x, y) = (MathF.Abs(fromCenter.x), MathF.Abs(fromCenter.y));
        return new Vector2(x > y * tan ? MathF.Sign(fromCenter.x) : 0, y > x * tan ? MathF.Sign(fromCenter.y) : 0);
    }

    private void Follow(Vector2 finger)
    {
        var place = Rect.InverseTransformPoint(finger);
        var fromCenter = new Vector2(place.x, place.y) - Rect.Rect.Center;
        if (Knob == null)
        {
            Controller.Set(ArrowsAt(fromCenter));
            return;
        }

        // The knob never leaves its ring.
        var radius = Rect.Size.x / 2;
        var push = fromCenter / radius;
        if (push.Length > 1) push = push.Normalized;
        Controller.Set(push);
        Knob!.AnchoredPosition = push * radius;
    }

    private void LetGo()
    {
        Controller.Set(Vector2.Zero);
        if (Knob != null) Knob!.AnchoredPosition = Vector2.Zero;
    }
}
