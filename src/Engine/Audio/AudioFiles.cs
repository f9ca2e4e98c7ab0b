using NVorbis;
using Rollendra.Engine.App;
using SDL;
using static SDL.SDL3;

namespace Rollendra.Engine.Audio;

/// <summary>Loads Ogg Vorbis and WAV files.</summary>
public static class AudioFiles
{
    /// <summary>Longer files are refused, because downloaded levels could contain huge ones.</summary>
    private const int MaxSeconds = 20 * 60;

    /// <summary>Loads a sound file. If it can't be read, logs an error and returns a silent clip.</summary>
    public static AudioClip Load(string path)
    {
        try
        {
            return Open(Path.GetFileNameWithoutExtension(path), File.ReadAllBytes(path));
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException or InvalidDataException)
        {
            EngineLog.Error($"Cannot read the sound [{path}]: {error.Message}");
            return AudioClip.Silence(Path.GetFileNameWithoutExtension(path));
        }
    }

    /// <summary>Loads a sound file in the background. The task fails if the file is missing or contains no sound.</summary>
    public static Task<AudioClip> ReadAsync(string path) =>
        Background.Run(() => Open(Path.GetFileNameWithoutExtension(path), File.ReadAllBytes(path)));

    /// <exception cref="InvalidDataException">The data is no sound that we know.</exception>
    public static AudioClip Open(string name, byte[] data)
    {
        if (data.AsSpan().StartsWith("OggS"u8)) return OpenVorbis(name, data);
        if (data.AsSpan().StartsWith("RIFF"u8)) return OpenWave(name, data);
        throw new InvalidDataException("It is neither Ogg Vorbis nor WAV.");
    }

    private static AudioClip OpenVorbis(string name, byte[] data)
    {
        var header = OggHeader.Read(data);
        CheckLength(header.Frames, header.Frequency);
        var channels = header.Channels == 2 ? 2 : 1;
        return new AudioClip(name, (int)header.Frames, channels, header.Frequency, (clip, samples) => DecodeVorbis(data, clip, samples));
    }

    private static void CheckLength(long frames, int frequency)
    {
        if (frames <= 0 || frequency <= 0) throw new InvalidDataException("It is empty.");
        if (frames > Math.Min((long)frequency * MaxSeconds, int.MaxValue))
            throw new InvalidDataException($"It is longer than {MaxSeconds / 60} minutes.");
    }

    /// <summary>Decodes a sound in blocks, so that playback can start early. Returns false if the data is damaged.</summary>
    private static bool DecodeVorbis(byte[] data, AudioClip clip, short[] samples)
    {
        try
        {
            VorbisTables.Check(data);
            using var reader = new VorbisReader(new MemoryStream(data));
            const int framesAtOnce = 4096;
            var channels = reader.Channels;
            var buffer = new float[framesAtOnce * channels];
            var frame = 0;
            while (frame < clip.Frames)
            {
                var count = Math.Min(reader.ReadSamples(buffer, 0, buffer.Length) / channels, clip.Frames - frame);
                if (count <= 0) return false;
                Copy(buffer, channels, samples.AsSpan(frame * clip.Channels, count * clip.Channels), clip.Channels);
                frame += count;
                clip.DecodedFrames = frame;
            }

            return true;
        }
        catch (Exception)
        {
            // The decoder throws many kinds of exceptions for damaged data.
            return false;
        }
    }

    /// <summary>Converts samples to 16 bits. More than two channels are mixed down to one.</summary>
    private static void Copy(float[] from, int fromChannels, Span<short> to, int toChannels)
    {
        if (fromChannels == toChannels)
        {
            for (var i = 0; i < to.Length; i++) to[i] = AudioClip.ToShort(from[i]);
            return;
        }

        for (var frame = 0; frame < to.Length; frame++)
        {
            var sum = 0f;
            for (var channel = 0; channel < fromChannels; channel++) sum += from[frame * fromChannels + channel];
            to[frame] = AudioClip.ToShort(sum / fromChannels);
        }
    }

    private static unsafe AudioClip OpenWave(string name, byte[] data)
    {
        SDL_AudioSpec spec;
        byte* content = null, converted = null;
        try
        {
            uint length;
            fixed (byte* start = data)
                if (!SDL_LoadWAV_IO(SDL_IOFromConstMem((nint)start, (nuint)data.Length), true, &spec, &content, &length))
                    throw new InvalidDataException(SDL_GetError() ?? "It isn't a WAV file.");

            var wantedSpec = new SDL_AudioSpec { format = SDL_AUDIO_S16, channels = Math.Min(spec.channels, 2), freq = spec.freq };
            int convertedLength;
            if (!SDL_ConvertAudioSamples(&spec, content, (int)length, &wantedSpec, &converted, &convertedLength))
                throw new InvalidDataException(SDL_GetError() ?? "Its form is unknown.");

            var samples = new ReadOnlySpan<short>(converted, convertedLength / sizeof(short)).ToArray();
            CheckLength(samples.Length / wantedSpec.channels, wantedSpec.freq);
            return new AudioClip(name, samples, wantedSpec.channels, wantedSpec.freq);
        }
        finally
        {
            SDL_free(content);
            SDL_free(converted);
        }
    }
}
