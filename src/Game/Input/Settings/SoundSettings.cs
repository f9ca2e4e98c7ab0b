namespace Rollendra.Game.Input;

/// <summary>Volumes from 0 to 1.</summary>
public sealed class SoundSettings
{
    public bool Enabled = true;
    public float MasterVolume = 1;

    /// <summary>The music.</summary>
    public float AmbientVolume = 1;
    public float EffectsVolume = 1;
    public float UiVolume = 1;
}
