using Rollendra.Game.Race;

namespace Rollendra.Game.Shell;

/// <summary>Shifts the view of the level behind the menu to the side, so that the menu's buttons don't cover the marbles.</summary>
public sealed class MenuOffsetCamera : Component
{
    private Vector2 previous;

    /// <summary>Offset for a square screen. It is multiplied by the aspect ratio of the real screen.</summary>
    public Vector3 Offset
    {
        get;
        set
        {
            field = value;

            // Don't wait for Update(), because a menu page may capture the camera's view as its background before that.
            Apply();
        }
    }

    private static Vector2 ScreenSize => new(Screen.Width, Screen.Height);

    protected override void Update()
    {
        // Focus is set in the skin shop, where the camera shows only the ball.
        if (ScreenSize != previous && !GetComponent<SeeAllCamera>()!.Focus) Apply();
    }

    private void Apply()
    {
        previous = ScreenSize;
        var aspectRatio = previous.x / previous.y;
        GetComponent<SeeAllCamera>()!.Offset = Offset * aspectRatio;
    }
}
