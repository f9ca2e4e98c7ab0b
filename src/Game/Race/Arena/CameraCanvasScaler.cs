namespace Rollendra.Game.Race;

/// <summary>Shrinks an overlay if the screen is narrower, for its height, than the one that the overlay was made for.</summary>
public sealed class CameraCanvasScaler : Component
{
    /// <summary>The screen that the overlay was made for, in pixels.</summary>
    public Vector2 Resolution = new(1920, 1080);

    protected override void Update()
    {
        var fit = Screen.Width / Resolution.x / (Screen.Height / Resolution.y);
        if (fit <= 1) Transform.LocalScale = new Vector3(fit, fit, 1);
    }
}
