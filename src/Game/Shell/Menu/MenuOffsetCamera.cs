using Rollendra.Game.Race;

namespace Rollendra.Game.Shell;

/// <summary>Moves what is played behind the menu aside, the further the wider the screen is, so that panels don't cover it.</summary>
public sealed class MenuOffsetCamera : Component
{
    private Vector2 previous;

    /// <summary>For a square screen. It counts at once: a page may freeze the picture before the first frame.</summary>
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
        // In the skin shop nothing but the ball is framed.
        if (ScreenSize != previous && !GetComponent<SeeAllCamera>()!.Focus) Apply();
    }

    private void Apply()
    {
        previous = ScreenSize;
        GetComponent<SeeAllCamera>()!.Offset = Offset * (previous.x / previous.y);
    }
}
