namespace Rollendra.Engine.Audio;

/// <summary>
/// One playing sound. The main thread sets its volume and speed and tracks its time. The mixer's thread reads the clip, and fades between
/// old and new volumes to avoid clicks.
/// </summary>
internal sealed class Voice
{
    /// <summary>From this cutoff frequency on, the low-pass filter has no audible effect and isn't applied.</summary>
    private const float OpenFilter = 20000;

    private AudioClip clip = null!;
    private bool hasAdvanced;

    // Shared by the two threads: the mixer sets "fullyMixed", the main thread all others.
    private volatile float leftVolume, rightVolume, speed, lowPass;
    private volatile bool loop, stopped, fullyMixed;

    // Only used by the mixer.

    /// <summary>
    /// Playback position in frames of the clip. It has a fraction if the clip plays at another rate than the output, and is negative while
    /// the start is delayed.
    /// </summary>
    private double position;

    /// <summary>The volumes at the end of the previous call of <see cref="Mix"/>.</summary>
    private float mixedLeftVolume, mixedRightVolume;
    private bool wasMixed;

    /// <summary>False if the last samples were read without the filters, so that the filters' state is outdated.</summary>
    private bool filtersAreCurrent;
    private LowPassFilter leftFilter, rightFilter;

    public AudioClip Clip => clip;
    public float Volume { get; private set; }

    /// <summary>In seconds from the clip's beginning. Negative while the start is delayed.</summary>
    public double Time { get; private set; }

    /// <summary>True if the voice was stopped, or if its <see cref="Time"/> has reached the end of the clip.</summary>
    public bool HasEnded { get; private set; }

    /// <summary>True if the mixer has read the whole clip, or has faded out the stopped voice.</summary>
    public bool IsFullyMixed => fullyMixed;

    /// <summary>Initialises a new or reused voice. Must not be called while the mixer has the voice.</summary>
    public void Begin(AudioClip sound, double start, float volume)
    {
        clip = sound;
        Volume = volume;
        Time = start;
        position = start * sound.Frequency;
        HasEnded = hasAdvanced = stopped = fullyMixed = wasMixed = filtersAreCurrent = false;
        mixedLeftVolume = mixedRightVolume = 0;
        leftFilter = rightFilter = default;
    }

    /// <summary>Releases the clip, so that unused voices don't keep it in memory.</summary>
    public void ReleaseClip() => clip = null!;

    public void Adjust(float left, float right, float speed, float lowPass, bool loop)
    {
        leftVolume = left;
        rightVolume = right;
        this.speed = speed;
        this.lowPass = lowPass;
        this.loop = loop;
    }

    public void Stop() => HasEnded = stopped = true;

    /// <summary>Advances the time. Returns false when the clip has ended.</summary>
    public bool Advance(float seconds)
    {
        // Ignore the first call, because its time passed before the voice was started.
        if (hasAdvanced) Time += seconds * speed;
        hasAdvanced = true;

        if (Time < clip.Length) return true;
        if (loop && clip.Length > 0) Time %= clip.Length;
        else HasEnded = true;
        return !HasEnded;
    }

    /// <summary>Adds the next part of the sound to the output, which consists of stereo frames.</summary>
    public void Mix(Span<float> output, int frequency)
    {
        var frames = output.Length / 2;
        var (newLeftVolume, newRightVolume) = stopped ? (0, 0) : (leftVolume, rightVolume);

        // A clip normally starts at its full volume. If playback starts in the middle, it must fade in to avoid a click.
        if (!wasMixed && position <= 0) (mixedLeftVolume, mixedRightVolume) = (newLeftVolume, newRightVolume);
        wasMixed = true;

        // Number of clip frames per output frame.
        var pace = speed * (double)clip.Frequency / frequency;
        var isMute = newLeftVolume + newRightVolume + mixedLeftVolume + mixedRightVolume <= 0;
        if (isMute) Skip(frames * pace);
        else Read(output, frames, pace, (newLeftVolume - mixedLeftVolume) / frames, (newRightVolume - mixedRightVolume) / frames);

        (mixedLeftVolume, mixedRightVolume) = (newLeftVolume, newRightVolume);
        if (stopped || (!loop && position >= clip.Frames)) fullyMixed = true;
    }

    private void Skip(double clipFrames)
    {
        position += clipFrames;
        if (loop && position >= clip.Frames) position %= clip.Frames;
    }

    /// <summary>Adds the next samples of the clip to the output.</summary>
    /// <param name="leftStep">How much the volume changes with each frame, so that it reaches the new value at the end.</param>
    private void Read(Span<float> output, int frames, double pace, float leftStep, float rightStep)
    {
        var samples = clip.Samples;
        var decodedFrames = clip.DecodedFrames;
        var isFiltered = lowPass < OpenFilter;
        if (isFiltered)
        {
            leftFilter.SetCutoff(lowPass);
            rightFilter.SetCutoff(lowPass);
        }
        else
        {
            filtersAreCurrent = false;
        }

        for (var i = 0; i < frames; i++)
        {
            if (position >= clip.Frames)
            {
                if (!loop) return;
                position %= clip.Frames;
            }

            var hasStarted = position >= 0;
            if (hasStarted)
            {
                // SampleAt() reads up to two frames ahead. If they aren't decoded yet, the position stays, so that nothing is left out.
                var isDecoded = samples != null && (position + 2 < decodedFrames || decodedFrames >= clip.Frames);
                if (!isDecoded) return;
                var (leftSample, rightSample) = SampleAt(samples!, position);
                if (isFiltered) (leftSample, rightSample) = Filter(leftSample, rightSample);
                mixedLeftVolume += leftStep;
                mixedRightVolume += rightStep;
                output[2 * i] += leftSample * mixedLeftVolume;
                output[2 * i + 1] += rightSample * mixedRightVolume;
            }

            position += pace;
        }
    }

    private (float Left, float Right) Filter(float leftSample, float rightSample)
    {
        if (!filtersAreCurrent)
        {
            leftFilter.Settle(leftSample);
            rightFilter.Settle(rightSample);
            filtersAreCurrent = true;
        }

        return (leftFilter.Next(leftSample), rightFilter.Next(rightSample));
    }

    /// <summary>Returns the interpolated samples at a position. A mono clip returns the same sample for both ears.</summary>
    private (float Left, float Right) SampleAt(short[] samples, double framePosition)
    {
        const float scale = 1f / short.MaxValue;
        var frame = (int)framePosition;
        var fraction = (float)(framePosition - frame);
        var channels = clip.Channels;
        var current = frame * channels;
        if (fraction == 0) return (samples[current] * scale, samples[current + channels - 1] * scale);

        var before = IndexOf(frame - 1);
        var next = IndexOf(frame + 1);
        var after = IndexOf(frame + 2);
        var first = Interpolate(samples[before], samples[current], samples[next], samples[after], fraction) * scale;
        if (channels == 1) return (first, first);

        var second = Interpolate(samples[before + 1], samples[current + 1], samples[next + 1], samples[after + 1], fraction) * scale;
        return (first, second);
    }

    /// <summary>
    /// Returns the index of a frame's first sample. Frames beyond the ends of the clip wrap around in a loop, and otherwise are clamped.
    /// </summary>
    private int IndexOf(int frame)
    {
        var frames = clip.Frames;
        if (frame < 0) frame = loop ? frame + frames : 0;
        else if (frame >= frames) frame = loop ? frame % frames : frames - 1;
        return frame * clip.Channels;
    }

    /// <summary>Interpolates between b and c with a Catmull-Rom spline.</summary>
    private static float Interpolate(float a, float b, float c, float d, float fraction)
    {
        var slope = 0.5f * (c - a);
        var bend = a - 2.5f * b + 2 * c - 0.5f * d;
        var twist = 0.5f * (d - a) + 1.5f * (b - c);
        return ((twist * fraction + bend) * fraction + slope) * fraction + b;
    }
}
