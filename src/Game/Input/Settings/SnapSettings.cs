namespace Rollendra.Game.Input;

/// <summary>Steps to which edited blocks snap; the rotation's in degrees.</summary>
public sealed class SnapSettings
{
    public float Position = 0.5f;
    public float Rotation = 45;
    public float Scale = 0.5f;
}
