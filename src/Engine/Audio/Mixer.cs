namespace Rollendra.Engine.Audio;

/// <summary>Mixes all voices. The main thread changes the list of voices, and the thread of the sound device reads it.</summary>
internal static class Mixer
{
    public const int Frequency = 48000;

    /// <summary>Louder samples are compressed smoothly instead of clipped, so that many sounds at once don't crackle.</summary>
    private const float Knee = 0.75f;

    private static readonly Lock guard = new();
    private static readonly List<Voice> voices = [];
    private static readonly Stack<Voice> unused = [];

    public static int Count => voices.Count;

    /// <summary>Creates a voice, which is silent until <see cref="Add"/> is called. Objects are reused to avoid garbage.</summary>
    public static Voice NewVoice(AudioClip clip, double start, float volume)
    {
        var voice = unused.TryPop(out var used) ? used : new Voice();
        voice.Begin(clip, start, volume);
        return voice;
    }

    public static void Add(Voice voice)
    {
        lock (guard) voices.Add(voice);
    }

    /// <summary>Removes the voices that have ended, so that they can be used again.</summary>
    public static void RecycleEnded(bool hasDevice)
    {
        for (var i = voices.Count - 1; i >= 0; i--)
        {
            var voice = voices[i];

            // The device's thread lags behind, and may still have to play the end of the voice.
            if (!voice.HasEnded || (hasDevice && !voice.IsFullyMixed)) continue;
            lock (guard) voices.RemoveAt(i);
            voice.ReleaseClip();
            unused.Push(voice);
        }
    }

    public static void PrepareAll()
    {
        foreach (var voice in voices) voice.Clip.Prepare();
    }

    /// <summary>Writes the next stereo frames.</summary>
    public static void Mix(Span<float> output)
    {
        output.Clear();
        lock (guard)
        {
            foreach (var voice in voices)
                if (!voice.IsFullyMixed) voice.Mix(output, Frequency);
        }

        foreach (ref var sample in output)
            if (MathF.Abs(sample) > Knee) sample = MathF.CopySign(Compress(MathF.Abs(sample)), sample);
    }

    /// <summary>Maps levels between the knee and infinity to levels between the knee and 1.</summary>
    private static float Compress(float level) => Knee + (1 - Knee) * MathF.Tanh((level - Knee) / (1 - Knee));
}
