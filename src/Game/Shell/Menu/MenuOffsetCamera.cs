using Rollendra.Game.Race;

namespace Rollendra.Game.Shell;

/// <summary>Shifts the level behind the menu, so that panels don't cover the marbles: the wider the screen, the further.</summary>
public sealed class MenuOffsetCamera : Component
{
    private Vector2 previous;

    /// <summary>The offset on a square screen. Applied at once, because a page may freeze the picture before the first frame.</summary>
    public Vector3 Offset
    {
        get;
        set
        {
            field = value;
            Apply();
        }
    }

    private static Vector2 ScreenSize => new(Screen.Width, Screen.Height);

    protected override void Update()
    {
        // Not in the skin shop, where the camera frames only the ball.
        if (ScreenSize != previous && !GetComponent<SeeAllCamera>()!.Focus) Apply();
    }

    private void Apply()
    {
        previous = ScreenSize;
        var aspectRatio = previous.x / previous.y;
        GetComponent<SeeAllCamera>()!.Offset = Offset * aspectRatio;
    }
}
