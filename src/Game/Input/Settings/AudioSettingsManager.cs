/*
 * Connects the stored sound settings to the mixer. Each option pairs a getter and a setter on the
 * current settings record with a callback that sends the resulting volume to one mixer group.
 * Enabled and MasterVolume share a callback, because together they decide the level of the master
 * group.
 */
using Rollendra.Engine.Audio;
using Rollendra.Game.Shell;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Input;

/// <summary>The options for the volume of sounds and music.</summary>
public sealed class AudioSettingsManager : SettingsGroup
{
    public AudioSettingsManager()
    {
        Enabled = Option(() => Sound.Enabled, value => Sound.Enabled = value, ApplyMaster);
        MasterVolume = Option(() => Sound.MasterVolume, value => Sound.MasterVolume = value, ApplyMaster);
        AmbientVolume = Option(() => Sound.AmbientVolume, value => Sound.AmbientVolume = value,
            static () => Apply(SoundManager.Instance?.AmbientGroup, Sound.AmbientVolume));
        EffectsVolume = Option(() => Sound.EffectsVolume, value => Sound.EffectsVolume = value,
            static () => Apply(SoundManager.Instance?.EffectsGroup, Sound.EffectsVolume));
        UiVolume = Option(() => Sound.UiVolume, value => Sound.UiVolume = value,
            static () => Apply(SoundManager.Instance?.UiGroup, Sound.UiVolume));
    }

    /// <summary>If false, everything is silent, but the volumes are kept.</summary>
    public PropertyBinding<bool> Enabled { get; }
    public PropertyBinding<float> MasterVolume { get; }

    /// <summary>The volume of the music.</summary>
    public PropertyBinding<float> AmbientVolume { get; }
    public PropertyBinding<float> EffectsVolume { get; }
    public PropertyBinding<float> UiVolume { get; }

    /// <summary>
    /// Looked up on every access: loading replaces the settings record, and a kept reference would
    /// go on changing the old one.
    /// </summary>
    private static SoundSettings Sound => Settings.SoundSettings;

    /// <summary>
    /// Muting only sends 0 to the mixer. With a stored 0.8, switching off applies 0 and switching
    /// on applies 0.8 again.
    /// </summary>
    private static void ApplyMaster() => Apply(SoundManager.Instance?.MasterGroup, Sound.Enabled ? Sound.MasterVolume : 0);

    /// <summary>
    /// The group is null while there is no sound manager, and then only the stored value changes.
    /// </summary>
    private static void Apply(MixerGroup? group, float volume)
    {
        if (group != null) group.Volume = Utils.valueToDb(volume);
    }
}
