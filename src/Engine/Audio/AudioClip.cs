using Rollendra.Engine.App;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Audio;

/// <summary>
/// A sound. Compressed files are decoded in the background when they are first played. Playback starts before decoding has finished.
/// </summary>
public sealed class AudioClip : EngineObject
{
    private static readonly Random random = new(1);

    private readonly Func<AudioClip, short[], bool>? decode;
    private readonly AudioClip[] variants = [];
    private int lastVariant;
    private volatile short[]? samples;
    private volatile int ready;
    private bool isPrepared;

    /// <param name="samples">From -1 to 1, with the channels interleaved.</param>
    public AudioClip(string name, float[] samples, int channels, int frequency)
        : this(name, Array.ConvertAll(samples, ToShort), channels, frequency)
    {
    }

    internal AudioClip(string name, short[] samples, int channels, int frequency)
    {
        Name = name;
        Channels = channels;
        Frequency = frequency;
        this.samples = samples;
        Frames = ready = samples.Length / channels;
    }

    /// <param name="decode">Fills the samples and updates <see cref="DecodedFrames"/>. Returns false if the file is damaged.</param>
    internal AudioClip(string name, int frames, int channels, int frequency, Func<AudioClip, short[], bool> decode)
    {
        Name = name;
        Frames = frames;
        Channels = channels;
        Frequency = frequency;
        this.decode = decode;
    }

    /// <summary>Creates a sound with several variants. The same one is never played twice in a row.</summary>
    public AudioClip(string name, params AudioClip[] variants)
    {
        var longest = variants.MaxBy(variant => variant.Length)!;
        Name = name;
        Frames = longest.Frames;
        Channels = longest.Channels;
        Frequency = longest.Frequency;
        this.variants = variants;
    }

    public int Channels { get; }
    public int Frequency { get; }
    public int Frames { get; }

    /// <summary>In seconds.</summary>
    public float Length => Frames / (float)Frequency;

    internal short[]? Samples => samples;

    /// <summary>Number of frames that are decoded so far.</summary>
    internal int DecodedFrames
    {
        get => ready;
        set => ready = value;
    }

    protected internal override void Remove()
    {
        samples = null;
        base.Remove();
    }

    /// <summary>Creates a silent clip with a length of a tenth of a second.</summary>
    internal static AudioClip Silence(string name) => new(name, new short[Mixer.Frequency / 10], 1, Mixer.Frequency);

    internal static short ToShort(float sample) => (short)MathF.Round(Math.Clamp(sample, -1, 1) * short.MaxValue);

    /// <summary>Returns the clip itself, or one of its variants if there are any.</summary>
    internal AudioClip ChooseVariant()
    {
        if (variants.Length == 0) return this;

        // A random step that never leads back to the last variant.
        if (variants.Length > 1) lastVariant = (lastVariant + random.Next(1, variants.Length)) % variants.Length;
        return variants[lastVariant].ChooseVariant();
    }

    /// <summary>Starts to decode the sound in the background. Must be called on the main thread before the sound is played.</summary>
    internal void Prepare()
    {
        if (isPrepared || decode == null) return;
        isPrepared = true;
        Background.Run(Decode);
    }

    private void Decode()
    {
        // Set the samples before they are decoded, so that playback can start as soon as the first ones are ready.
        var decoded = new short[Frames * Channels];
        samples = decoded;
        if (!decode!(this, decoded)) EngineLog.Error($"The sound [{Name}] is damaged; the rest of it stays silent.");
        ready = Frames;
    }
}
