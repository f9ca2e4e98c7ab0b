namespace Rollendra.Game.Race;

/// <summary>Scales an overlay down if the screen has a narrower aspect ratio than the overlay was designed for.</summary>
public sealed class CameraCanvasScaler : Component
{
    /// <summary>Screen size that the overlay was designed for, in pixels.</summary>
    public Vector2 Resolution = new(1920, 1080);

    protected override void Update()
    {
        var scale = Screen.Width / Resolution.x / (Screen.Height / Resolution.y);
        if (scale <= 1) Transform.LocalScale = new Vector3(scale, scale, 1);
    }
}
