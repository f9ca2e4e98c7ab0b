using OggVorbisEncoder;

namespace Rollendra.Tools.Sounds;

/// <summary>Writes Ogg Vorbis.</summary>
public static class OggFile
{
    private const int Part = 1024;

    public static void Write(string path, float quality, params float[][] channels)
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
