namespace Rollendra.Game.Race;

/// <summary>The cameras of the players, side by side on one screen or shared.</summary>
public sealed class CameraManager : Component
{
    public enum Mode { Splitscreen, Shared }
}
