using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Input;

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

    private void Follow(Vector2 finger)
    {
        var place = Rect.InverseTransformPoint(finger);
        var fromCenter = new Vector2(place.x, place.y) - Rect.Rect.Center;
        if (Knob == null) OnScreenControls.PressArrows(Controller, fromCenter);
        else Knob!.AnchoredPosition = OnScreenControls.MoveKnob(Controller, fromCenter, Rect.Size.x / 2);
    }

    private void LetGo()
    {
        OnScreenControls.Release(Controller);
        if (Knob != null) Knob!.AnchoredPosition = Vector2.Zero;
    }
}
