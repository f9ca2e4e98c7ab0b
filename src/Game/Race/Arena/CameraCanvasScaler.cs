namespace Rollendra.Game.Race;

/// <summary>Shrinks an overlay while the screen is narrower than the one that it was laid out for.</summary>
public sealed class CameraCanvasScaler : Component
{
    /// <summary>Of that screen, in pixels.</summary>
    public Vector2 Resolution = new(1920, 1080);

    protected override void Update()
    {
        var fit = Screen.Width / Resolution.x / (Screen.Height / Resolution.y);
        if (fit <= 1) Transform.LocalScale = new Vector3(fit, fit, 1);
    }
}
