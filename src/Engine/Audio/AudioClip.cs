using Rollendra.Engine.App;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Audio;

/// <summary>A sound. A compressed file is decoded in the background when it is first played, and can be heard meanwhile.</summary>
public sealed class AudioClip : EngineObject
{
    private static readonly Random random = new(1);

    private readonly Func<AudioClip, short[], bool>? unpack;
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

    /// <param name="unpack">Fills the samples and keeps <see cref="Ready"/> up to date; returns false if the file is damaged.</param>
    internal AudioClip(string name, int frames, int channels, int frequency, Func<AudioClip, short[], bool> unpack)
    {
        Name = name;
        Frames = frames;
        Channels = channels;
        Frequency = frequency;
        this.unpack = unpack;
    }

    /// <summary>A sound in several recordings, none of which is played twice in a row.</summary>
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

    /// <summary>How many frames can be heard already.</summary>
    internal int Ready
    {
        get => ready;
        set => ready = value;
    }

    protected internal override void Remove()
    {
        samples = null;
        base.Remove();
    }

    /// <summary>A tenth of a second without any sound.</summary>
    internal static AudioClip Silence(string name) => new(name, new short[Mixer.Frequency / 10], 1, Mixer.Frequency);

    internal static short ToShort(float sample) => (short)MathF.Round(Math.Clamp(sample, -1, 1) * short.MaxValue);

    /// <summary>The clip to play this time: one of the variants, if there are any.</summary>
    internal AudioClip ChooseVariant()
    {
        if (variants.Length == 0) return this;

        // Moves on by at least one variant, but not all the way round, so that the last variant isn't chosen again.
        if (variants.Length > 1) lastVariant = (lastVariant + random.Next(1, variants.Length)) % variants.Length;
        return variants[lastVariant].ChooseVariant();
    }

    /// <summary>Starts to decode the sound in the background. Called on the main thread before the sound is heard.</summary>
    internal void Prepare()
    {
        if (isPrepared || unpack == null) return;
        isPrepared = true;
        Background.Run(Unpack);
    }

    private void Unpack()
    {
        // Set before they are filled, so that the beginning can be heard while the rest is decoded.
        var decoded = new short[Frames * Channels];
        samples = decoded;
        if (!unpack!(this, decoded)) EngineLog.Error($"The sound [{Name}] is damaged; the rest of it stays silent.");
        ready = Frames;
    }
}
