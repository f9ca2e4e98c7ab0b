/*
 * Tracks the sources with active voices: starting a voice adds its source, and the frame update
 * drops it once nothing of it plays.
 */
namespace Rollendra.Engine.Audio;

/// <summary>The sources that are playing.</summary>
internal static class AudioScene
{
    private static readonly List<AudioSource> playing = [];

    public static void Add(AudioSource source, Voice voice)
    {
        // Listed twice, a source would advance its voices twice per frame.
        if (!playing.Contains(source)) playing.Add(source);
        // Without a device, decoding waits until AudioOutput.Open calls Mixer.PrepareAll.
        if (AudioOutput.IsOpen) voice.Clip.Prepare();
        Mixer.Add(voice);
    }

    /// <summary>Called once per frame, after all objects have moved.</summary>
    public static void Advance(float realSeconds)
    {
        for (var i = playing.Count - 1; i >= 0; i--)
            if (!playing[i].Advance(realSeconds)) playing.RemoveAt(i);
        Mixer.RecycleEnded(hasDevice: AudioOutput.IsOpen);
    }

    public static void Clear()
    {
        foreach (var source in playing.ToArray()) source.Stop();
        playing.Clear();
        // Until this is set again, sources without a Group play with a gain of 1.
        AudioSource.DefaultGroup = null;
    }
}
