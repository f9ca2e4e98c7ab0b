using Rollendra.Engine.Input;
using Rollendra.Game.Data;

namespace Rollendra.Game.Input;

/// <summary>A finger anywhere on the player's part of the screen is a stick around the place where it came down.</summary>
public sealed class SwipeSteering
{
    /// <summary>In heights of the picture: so far the finger moves for a full push. Beyond it the middle follows.</summary>
    private const float FullPush = 0.12f;

    private static readonly SwipeSteering[] all = [new(), new(), new(), new()];

    private int finger = -1;
    private Vector2 middle;

    /// <summary>The player's view in parts of the picture. A finger belongs to the view in which it came down.</summary>
    public Rect View { get; set; } = new(0, 0, 1, 1);

    public static SwipeSteering For(PlayerSlot slot) => all[(int)slot - 1];

    public Vector2 Read()
    {
        foreach (var touch in Touches.All)
        {
            if (touch.Phase == TouchPhase.Began && finger < 0 && IsOurs(touch.Position)) (finger, middle) = (touch.Id, touch.Position);
            if (touch.Id == finger && touch.Phase != TouchPhase.Ended) return Push(touch.Position);
        }

        finger = -1;
        return Vector2.Zero;
    }

    private bool IsOurs(Vector2 place) => View.Contains(new Vector2(place.x / Screen.Width, place.y / Screen.Height));

    private Vector2 Push(Vector2 place)
    {
        var reach = FullPush * Screen.Height;
        var way = place - middle;
        if (way.Length > reach) middle = place - way.Normalized * reach;
        return (place - middle) / reach;
    }
}
