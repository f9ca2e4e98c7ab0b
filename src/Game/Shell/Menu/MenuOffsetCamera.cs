using Rollendra.Game.Race;

namespace Rollendra.Game.Shell;

/// <summary>Moves what is played behind the menu aside, the further the wider the screen is, so that panels don't cover it.</summary>
public sealed class MenuOffsetCamera : Component
{
    /// <summary>For a square screen.</summary>
    public Vector3 Offset;

    private SeeAllCamera cam = null!;
    private Vector2 previous;

    protected override void Start() => cam = GetComponent<SeeAllCamera>()!;

    protected override void Update()
    {
        var size = new Vector2(Screen.Width, Screen.Height);
        if (size == previous) return;
        previous = size;
        cam.Offset = Offset * (size.x / size.y);
    }
}
