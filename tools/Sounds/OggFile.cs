using NVorbis;
using OggVorbisEncoder;

namespace Rollendra.Tools.Sounds;

/// <summary>Writes Ogg Vorbis files, and reads them back to check them, because the encoder fails silently at some qualities.</summary>
public static class OggFile
{
    private const int Part = 1024;

    /// <summary>
    /// How far the differences must lie below the sound, in decibels. The limit is low because noise changes more than tones when it's
    /// encoded, but still sounds the same.
    /// </summary>
    private const double MinLikeness = 7;

    /// <param name="loop">Whether the sound is played in a loop.</param>
    public static void Write(string path, bool loop, params float[][] channels)
    {
        // The encoder drops the first block, so an extra one is put in front: the end of a loop, or else silence.
        var whole = channels.Select(channel => (float[])[.. loop ? channel[^Part..] : new float[Part], .. channel]).ToArray();
        Encode(path, channels.Length == 1 ? 0.1f : 0.2f, whole);
        if (Likeness(path, channels) < MinLikeness) throw new InvalidDataException($"{path} does not sound as it should.");
    }

    private static double Likeness(string path, float[][] channels)
    {
        using var reader = new VorbisReader(path);
        var frames = channels[0].Length;
        if (reader.TotalSamples != frames) return double.NegativeInfinity;

        var read = new float[frames * channels.Length];
        for (int at = 0, count; (count = reader.ReadSamples(read, at, Math.Min(4096 * channels.Length, read.Length - at))) > 0;)
            at += count;
        double sound = 0, difference = 0;
        for (var i = 0; i < read.Length; i++)
        {
            var sample = channels[i % channels.Length][i / channels.Length];
            sound += sample * sample;
            difference += (sample - read[i]) * (sample - read[i]);
        }

        return 10 * Math.Log10(sound / difference);
    }

    private static void Encode(string path, float quality, float[][] channels)
    {
        var info = VorbisInfo.InitVariableBitRate(channels.Length, Wave.Frequency, quality);

        // A fixed number keeps files the same when nothing has changed.
        var stream = new OggStream(1);
        stream.PacketIn(HeaderPacketBuilder.BuildInfoPacket(info));
        stream.PacketIn(HeaderPacketBuilder.BuildCommentsPacket(new Comments()));
        stream.PacketIn(HeaderPacketBuilder.BuildBooksPacket(info));

        using var file = File.Create(path);
        Flush(stream, file, force: true);
        var state = ProcessingState.Create(info);
        for (var at = 0; at < channels[0].Length; at += Part)
        {
            state.WriteData(channels, Math.Min(Part, channels[0].Length - at), at);
            Drain(state, stream, file);
        }

        state.WriteEndOfStream();
        Drain(state, stream, file);
        Flush(stream, file, force: true);
    }

    private static void Drain(ProcessingState state, OggStream stream, Stream file)
    {
        while (!stream.Finished && state.PacketOut(out var packet))
        {
            stream.PacketIn(packet);
            Flush(stream, file, force: false);
        }
    }

    private static void Flush(OggStream stream, Stream file, bool force)
    {
        while (stream.PageOut(out var page, force))
        {
            file.Write(page.Header);
            file.Write(page.Body);
        }
    }
}
