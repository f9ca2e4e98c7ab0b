namespace Rollendra.Engine.Audio;

/// <summary>
/// One sound that is playing. The main thread sets its volume and speed and keeps its time. If there is a sound device, the mixer's thread
/// reads the clip, and fades from the old volume to the new one so that no step is heard.
/// </summary>
internal sealed class Voice
{
    private const float OpenFilter = 20000;

    private AudioClip clip = null!;
    private bool begun;

    private volatile float left, right, speed, lowPass;
    private volatile bool loop, stopped, silent;

    private double place;
    private float heardLeft, heardRight;
    private bool heard;
    private bool settled;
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
        place = start * sound.Frequency;
        IsOver = begun = stopped = silent = heard = settled = false;
        heardLeft = heardRight = 0;
        leftFilter = rightFilter = default;
    }

    /// <summary>Lets go of the clip, so that a voice that waits to be used again doesn't keep it in memory.</summary>
    public void Rest() => clip = null!;

    public void Steer(float toLeft, float toRight, float atSpeed, float below, bool looping)
    {
        left = toLeft;
        right = toRight;
        speed = atSpeed;
        lowPass = below;
        loop = looping;
    }

    public void Stop() => IsOver = stopped = true;

    /// <summary>False when the clip has come to its end.</summary>
    public bool Advance(float seconds)
    {
        // The first call doesn't count: its seconds had passed before the voice was started.
        if (begun) Time += seconds * speed;
        begun = true;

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
        if (!heard && place <= 0) (heardLeft, heardRight) = (toLeft, toRight);
        heard = true;

        var pace = speed * (double)clip.Frequency / frequency;
        var unheard = toLeft + toRight + heardLeft + heardRight <= 0;
        if (unheard) Skip(frames * pace);
        else Read(output, frames, pace, (toLeft - heardLeft) / frames, (toRight - heardRight) / frames);

        (heardLeft, heardRight) = (toLeft, toRight);
        if (stopped || (!loop && place >= clip.Frames)) silent = true;
    }

    private void Skip(double way)
    {
        place += way;
        if (loop && place >= clip.Frames) place %= clip.Frames;
    }

    private void Read(Span<float> output, int frames, double pace, float leftStep, float rightStep)
    {
        var samples = clip.Samples;
        var ready = clip.Ready;
        var filtered = lowPass < OpenFilter;
        settled &= filtered;
        if (filtered)
        {
            leftFilter.Tune(lowPass);
            rightFilter.Tune(lowPass);
        }

        for (var i = 0; i < frames; i++)
        {
            if (place >= clip.Frames)
            {
                if (!loop) return;
                place %= clip.Frames;
            }

            if (place >= 0)
            {
                // Not unpacked yet: the sound waits rather than lose its beginning.
                if (samples == null || (place + 2 >= ready && ready < clip.Frames)) return;
                var (a, b) = At(samples, place);
                if (filtered) (a, b) = Damped(a, b);
                output[2 * i] += a * (heardLeft += leftStep);
                output[2 * i + 1] += b * (heardRight += rightStep);
            }

            place += pace;
        }
    }

    private (float Left, float Right) Damped(float a, float b)
    {
        if (!settled)
        {
            leftFilter.Settle(a);
            rightFilter.Settle(b);
            settled = true;
        }

        return (leftFilter.Next(a), rightFilter.Next(b));
    }

    private (float Left, float Right) At(short[] samples, double at)
    {
        const float scale = 1f / short.MaxValue;
        var frame = (int)at;
        var part = (float)(at - frame);
        var channels = clip.Channels;
        if (part == 0) return (samples[frame * channels] * scale, samples[frame * channels + channels - 1] * scale);

        var before = Near(frame - 1);
        var next = Near(frame + 1);
        var after = Near(frame + 2);
        var first = Between(samples[before], samples[frame * channels], samples[next], samples[after], part) * scale;
        if (channels == 1) return (first, first);
        return (first, Between(samples[before + 1], samples[frame * channels + 1], samples[next + 1], samples[after + 1], part) * scale);
    }

    /// <summary>
    /// The index of a frame's first sample. Beyond an end of the clip, a loop continues at the other end; otherwise the nearest frame is
    /// used.
    /// </summary>
    private int Near(int frame)
    {
        var frames = clip.Frames;
        if (frame < 0) frame = loop ? frame + frames : 0;
        else if (frame >= frames) frame = loop ? frame % frames : frames - 1;
        return frame * clip.Channels;
    }

    /// <summary>Interpolates between b and c with a Catmull-Rom spline.</summary>
    private static float Between(float a, float b, float c, float d, float part)
    {
        var slope = 0.5f * (c - a);
        var bend = a - 2.5f * b + 2 * c - 0.5f * d;
        var twist = 0.5f * (d - a) + 1.5f * (b - c);
        return ((twist * part + bend) * part + slope) * part + b;
    }
}
