namespace Rollendra.Engine.Audio;

/// <summary>
/// One sound that is playing. The main thread sets its volume and speed and keeps its time. If there is a sound device, the mixer's thread
/// reads the clip, and fades from the old volume to the new one so that no step is heard.
/// </summary>
internal sealed class Voice
{
    /// <summary>From this frequency on, the low-pass filter changes nothing that can be heard, and is left out.</summary>
    private const float OpenFilter = 20000;

    private AudioClip clip = null!;
    private bool hasAdvanced;

    // Shared by the two threads: the mixer sets "silent", the main thread all others.
    private volatile float left, right, speed, lowPass;
    private volatile bool loop, stopped, silent;

    // Only used by the mixer.

    /// <summary>The next frame of the clip to read. It may lie between two frames, or below 0 while the voice waits.</summary>
    private double position;

    /// <summary>The volumes at which the sound was last mixed.</summary>
    private float heardLeft, heardRight;
    private bool wasMixed;

    /// <summary>Whether the filters have been in use since the last part.</summary>
    private bool filtersSettled;
    private LowPassFilter leftFilter, rightFilter;

    public AudioClip Clip => clip;
    public float Volume { get; private set; }

    /// <summary>In seconds from the clip's beginning; below zero while it waits.</summary>
    public double Time { get; private set; }

    /// <summary>The clip has ended according to <see cref="Time"/>, or was stopped.</summary>
    public bool IsOver { get; private set; }

    /// <summary>The mixer has nothing more to read or to fade out.</summary>
    public bool IsSilent => silent;

    /// <summary>Prepares a new voice, or an old one to be used again. Only allowed while the mixer doesn't have the voice.</summary>
    public void Begin(AudioClip sound, double start, float volume)
    {
        clip = sound;
        Volume = volume;
        Time = start;
        position = start * sound.Frequency;
        IsOver = hasAdvanced = stopped = silent = wasMixed = filtersSettled = false;
        heardLeft = heardRight = 0;
        leftFilter = rightFilter = default;
    }

    /// <summary>Lets go of the clip, so that a voice that waits to be used again doesn't keep it in memory.</summary>
    public void ReleaseClip() => clip = null!;

    /// <summary>Sets how the voice sounds from now on.</summary>
    public void Adjust(float left, float right, float speed, float lowPass, bool loop)
    {
        this.left = left;
        this.right = right;
        this.speed = speed;
        this.lowPass = lowPass;
        this.loop = loop;
    }

    public void Stop() => IsOver = stopped = true;

    /// <summary>False when the clip has come to its end.</summary>
    public bool Advance(float seconds)
    {
        // The first call doesn't count: its seconds had passed before the voice was started.
        if (hasAdvanced) Time += seconds * speed;
        hasAdvanced = true;

        if (Time < clip.Length) return true;
        if (loop && clip.Length > 0) Time %= clip.Length;
        else IsOver = true;
        return !IsOver;
    }

    /// <summary>Adds the next part of the sound to stereo frames.</summary>
    public void Mix(Span<float> output, int frequency)
    {
        var frames = output.Length / 2;
        var (toLeft, toRight) = stopped ? (0, 0) : (left, right);

        // A clip starts at its full volume. But if it is entered in the middle, it must fade in, or it would click.
        if (!wasMixed && position <= 0) (heardLeft, heardRight) = (toLeft, toRight);
        wasMixed = true;

        // How many frames of the clip are played during one frame of the output.
        var pace = speed * (double)clip.Frequency / frequency;
        var isMute = toLeft + toRight + heardLeft + heardRight <= 0;
        if (isMute) Skip(frames * pace);
        else Read(output, frames, pace, (toLeft - heardLeft) / frames, (toRight - heardRight) / frames);

        (heardLeft, heardRight) = (toLeft, toRight);
        if (stopped || (!loop && position >= clip.Frames)) silent = true;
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
        var ready = clip.Ready;
        var isFiltered = lowPass < OpenFilter;
        filtersSettled &= isFiltered;
        if (isFiltered)
        {
            leftFilter.Tune(lowPass);
            rightFilter.Tune(lowPass);
        }

        for (var i = 0; i < frames; i++)
        {
            if (position >= clip.Frames)
            {
                if (!loop) return;
                position %= clip.Frames;
            }

            if (position >= 0)
            {
                // Not unpacked yet: the sound waits rather than lose its beginning. Up to two frames beyond the position are read.
                var isUnpacked = samples != null && (position + 2 < ready || ready >= clip.Frames);
                if (!isUnpacked) return;
                var (leftSample, rightSample) = SampleAt(samples!, position);
                if (isFiltered) (leftSample, rightSample) = Filter(leftSample, rightSample);
                heardLeft += leftStep;
                heardRight += rightStep;
                output[2 * i] += leftSample * heardLeft;
                output[2 * i + 1] += rightSample * heardRight;
            }

            position += pace;
        }
    }

    private (float Left, float Right) Filter(float leftSample, float rightSample)
    {
        if (!filtersSettled)
        {
            leftFilter.Settle(leftSample);
            rightFilter.Settle(rightSample);
            filtersSettled = true;
        }

        return (leftFilter.Next(leftSample), rightFilter.Next(rightSample));
    }

    /// <summary>The clip's value at a position that may lie between two frames. A clip with one channel gives both ears the same.</summary>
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
    /// The index of a frame's first sample. Beyond an end of the clip, a loop continues at the other end; otherwise the nearest frame is
    /// used.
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
