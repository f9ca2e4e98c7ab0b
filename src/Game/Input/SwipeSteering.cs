using Rollendra.Engine.Input;
using Rollendra.Game.Data;

namespace Rollendra.Game.Input;

/// <summary>A virtual joystick without a fixed place: its centre is the point where a finger touches the player's viewport.</summary>
public sealed class SwipeSteering
{
    /// <summary>How far the finger moves to deflect the stick fully, as a fraction of the screen's height.</summary>
    private const float FullDeflection = 0.12f;

    private const int NoFinger = -1;

    /// <summary>Stands for the mouse while its left button is pressed, since not every machine has a touch screen.</summary>
    private const int MouseFinger = -2;

    private static readonly Rect wholeScreen = new(0, 0, 1, 1);
    private static readonly SwipeSteering[] all = [new(PlayerSlot.P1), new(PlayerSlot.P2), new(PlayerSlot.P3), new(PlayerSlot.P4)];

    private readonly PlayerSlot slot;
    private int finger = NoFinger;
    private Vector2 center;

    static SwipeSteering() => Application.Ended += static () =>
    {
        ForgetViews();
        foreach (var swipe in all) swipe.finger = NoFinger;
    };

    private SwipeSteering(PlayerSlot slot) => this.slot = slot;

    /// <summary>The player's viewport, in fractions of the screen. A touch belongs to the viewport in which it started.</summary>
    public Rect View { get; set; } = wholeScreen;

    public static SwipeSteering For(PlayerSlot slot) => all[(int)slot - 1];

    /// <summary>Resets the viewports of all players to the whole screen.</summary>
    public static void ForgetViews()
    {
        foreach (var swipe in all) swipe.View = wholeScreen;
    }

    /// <summary>Follows the finger and returns the deflection of the stick, whose length is at most 1. Call this in every frame.</summary>
    public Vector2 Read()
    {
        if (PositionOf(finger) is { } position)
        {
            var maxOffset = FullDeflection * Screen.Height;
            KeepCenterInReach(position, maxOffset);
            return (position - center) / maxOffset;
        }

        finger = NoFinger;
        LookForNewFinger();
        return Vector2.Zero;
    }

    /// <summary>Null if the finger was lifted, even if a new finger has got the same id.</summary>
    private static Vector2? PositionOf(int id)
    {
        if (id == MouseFinger)
        {
            var isStillDown = Mouse.IsDown(MouseButton.Left) && !Mouse.WentDown(MouseButton.Left);
            return isStillDown && !Cursor.Locked ? Mouse.Position : null;
        }

        foreach (var touch in Touches.All)
            if (touch.Id == id && touch.Phase is (TouchPhase.Moved or TouchPhase.Still)) return touch.Position;
        return null;
    }

    private void LookForNewFinger()
    {
        foreach (var touch in Touches.All)
            if (touch.Phase == TouchPhase.Began) StartSwipe(touch.Id, touch.Position);
        if (Mouse.WentDown(MouseButton.Left) && !Cursor.Locked) StartSwipe(MouseFinger, Mouse.PressedAt(MouseButton.Left));
    }

    /// <summary>Steers with this finger from now on, unless it belongs to another player or another finger already steers.</summary>
    private void StartSwipe(int id, Vector2 position)
    {
        if (finger != NoFinger || !IsInOwnStrip(position)) return;
        finger = id;
        center = position;
    }

    /// <summary>If several players swipe in the same viewport, each gets a vertical strip of it, from left to right.</summary>
    private bool IsInOwnStrip(Vector2 position)
    {
        var sharing = PlayerControls.Racing.Where(SharesView).Union([slot]).Order().ToList();
        var width = View.width / sharing.Count;
        var strip = new Rect(View.x + sharing.IndexOf(slot) * width, View.y, width, View.height);
        return strip.Contains(new Vector2(position.x / Screen.Width, position.y / Screen.Height));
    }

    private bool SharesView(PlayerSlot other) =>
        PlayerControls.PlayerOf(other).Has(SteeringDevices.Of(other).Swipe) && For(other).View == View;

    /// <summary>Moves the stick's centre towards the finger if the finger is more than a full deflection away.</summary>
    private void KeepCenterInReach(Vector2 position, float maxOffset)
    {
        var offset = position - center;
        if (offset.Length > maxOffset) center = position - offset.Normalized * maxOffset;
    }
}
