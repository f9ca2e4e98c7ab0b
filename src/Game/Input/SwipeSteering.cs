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

    public Vector2 Read()
    {
        if (Find(finger) is { } place) return Push(place);

        finger = NoFinger;
        foreach (var touch in Touches.All)
            if (touch.Phase == TouchPhase.Began) Take(touch.Id, touch.Position);
        if (Mouse.WentDown(MouseButton.Left) && !Cursor.Locked) Take(MouseFinger, Mouse.PressedAt(MouseButton.Left));
        return Vector2.Zero;
    }

    /// <summary>Null if the finger was lifted, even if a new finger has got the same id.</summary>
    private static Vector2? Find(int id)
    {
        if (id == MouseFinger)
            return Mouse.IsDown(MouseButton.Left) && !Mouse.WentDown(MouseButton.Left) && !Cursor.Locked ? Mouse.Position : null;
        foreach (var touch in Touches.All)
            if (touch.Id == id && touch.Phase is (TouchPhase.Moved or TouchPhase.Still)) return touch.Position;
        return null;
    }

    private void Take(int id, Vector2 place)
    {
        if (finger == NoFinger && IsOurs(place)) (finger, middle) = (id, place);
    }

    /// <summary>If several players swipe in the same view, each gets a strip of it, from left to right.</summary>
    private bool IsOurs(Vector2 place)
    {
        var sharing = PlayerControls.Racing.Where(SwipesHere).Union([slot]).Order().ToList();
        var width = View.width / sharing.Count;
        var strip = new Rect(View.x + sharing.IndexOf(slot) * width, View.y, width, View.height);
        return strip.Contains(new Vector2(place.x / Screen.Width, place.y / Screen.Height));
    }

    private bool SwipesHere(PlayerSlot other) =>
        PlayerControls.PlayerOf(other).Has(SteeringDevices.Of(other).Swipe) && For(other).View == View;

    private Vector2 Push(Vector2 place)
    {
        var reach = FullPush * Screen.Height;
        var way = place - middle;
        if (way.Length > reach) middle = place - way.Normalized * reach;
        return (place - middle) / reach;
    }
}
