namespace Rollendra.Game.Input;

/// <summary>The steps to which blocks snap in the editor. The rotation step is in degrees.</summary>
public sealed class SnapSettings
{
    public float Position = 0.5f;
    public float Rotation = 45;
    public float Scale = 0.5f;
}
