using Rollendra.Engine.Input;
using Rollendra.Game.Data;

namespace Rollendra.Game.Input;

/// <summary>Steers with a finger as with a stick. Its middle is where the finger came down on the player's part of the screen.</summary>
public sealed class SwipeSteering
{
    /// <summary>How far the finger moves for a full push, in screen heights. If it moves further, the stick's middle follows.</summary>
    private const float FullPush = 0.12f;

    private const int NoFinger = -1;

    /// <summary>The mouse counts as a finger while its left button is pressed, since not every machine has a touch screen.</summary>
    private const int MouseFinger = -2;

    private static readonly Rect wholeScreen = new(0, 0, 1, 1);
    private static readonly SwipeSteering[] all = [new(PlayerSlot.P1), new(PlayerSlot.P2), new(PlayerSlot.P3), new(PlayerSlot.P4)];

    private readonly PlayerSlot slot;
    private int finger = NoFinger;
    private Vector2 middle;

    static SwipeSteering() => Application.Ended += static () =>
    {
        ForgetViews();
        foreach (var swipe in all) swipe.finger = NoFinger;
    };

    private SwipeSteering(PlayerSlot slot) => this.slot = slot;

    /// <summary>The player's view in fractions of the screen. A finger belongs to the view in which it came down.</summary>
    public Rect View { get; set; } = wholeScreen;

    public static SwipeSteering For(PlayerSlot slot) => all[(int)slot - 1];

    /// <summary>Makes the whole screen every player's view again.</summary>
    public static void ForgetViews()
    {
        foreach (var swipe in all) swipe.View = wholeScreen;
    }

    /// <summary>How far and where the finger has moved from the place where it came down.</summary>
    public Vector2 Read()
    {
        if (PositionOf(finger) is { } position) return MoveStick(position);

        // There is no finger any more. The next one that comes down in this player's part of the screen steers.
        finger = NoFinger;
        foreach (var touch in Touches.All)
            if (touch.Phase == TouchPhase.Began) TakeIfOurs(touch.Id, touch.Position);
        if (Mouse.WentDown(MouseButton.Left) && !Cursor.Locked) TakeIfOurs(MouseFinger, Mouse.PressedAt(MouseButton.Left));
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

    private void TakeIfOurs(int id, Vector2 position)
    {
        if (finger != NoFinger || !IsInOurStrip(position)) return;
        finger = id;
        middle = position;
    }

    /// <summary>If several players swipe in the same view, each gets a strip of it, from left to right.</summary>
    private bool IsInOurStrip(Vector2 position)
    {
        var sharing = PlayerControls.Racing.Where(SwipesHere).Union([slot]).Order().ToList();
        var width = View.width / sharing.Count;
        var strip = new Rect(View.x + sharing.IndexOf(slot) * width, View.y, width, View.height);
        return strip.Contains(new Vector2(position.x / Screen.Width, position.y / Screen.Height));
    }

    private bool SwipesHere(PlayerSlot other) =>
        PlayerControls.PlayerOf(other).Has(SteeringDevices.Of(other).Swipe) && For(other).View == View;

    /// <summary>Returns how far the stick is pushed. If the finger is too far away, the stick's middle follows it.</summary>
    private Vector2 MoveStick(Vector2 position)
    {
        var reach = FullPush * Screen.Height;
        var offset = position - middle;
        if (offset.Length > reach) middle = position - offset.Normalized * reach;
        return (position - middle) / reach;
    }
}
