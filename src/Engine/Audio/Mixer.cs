namespace Rollendra.Engine.Audio;

/// <summary>Adds up all voices. The main thread keeps the list, the device's thread reads it.</summary>
internal static class Mixer
{
    public const int Frequency = 48000;

    /// <summary>Above this level the sum is compressed smoothly instead of clipped, so that many sounds at once don't crackle.</summary>
    private const float Knee = 0.75f;

    private static readonly Lock guard = new();
    private static readonly List<Voice> voices = [];
    private static readonly Stack<Voice> unused = [];

    public static int Count => voices.Count;

    /// <summary>
    /// Returns a voice, which is only heard once it is added. Voices are reused, so that sounds that play all the time make no garbage.
    /// </summary>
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

    /// <summary>Takes back the voices that are over. If there is a sound device, it must have finished reading them as well.</summary>
    public static void TakeBackEnded(bool deviceReads)
    {
        for (var i = voices.Count - 1; i >= 0; i--)
        {
            var voice = voices[i];
            if (!voice.IsOver || (deviceReads && !voice.IsSilent)) continue;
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
                if (!voice.IsSilent) voice.Mix(output, Frequency);
        }

        foreach (ref var sample in output)
            if (MathF.Abs(sample) > Knee) sample = MathF.CopySign(Compress(MathF.Abs(sample)), sample);
    }

    /// <summary>Maps levels from the knee to infinity smoothly to levels from the knee to 1.</summary>
    private static float Compress(float level) => Knee + (1 - Knee) * MathF.Tanh((level - Knee) / (1 - Knee));
}
