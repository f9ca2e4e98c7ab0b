using System.Buffers.Binary;

namespace Rollendra.Engine.Audio;

/// <summary>The header of an Ogg Vorbis file, read without the costly set-up of a decoder.</summary>
internal readonly record struct OggHeader(int Channels, int Frequency, long Frames)
{
    /// <summary>A page's header without the table that follows it. Its last byte is the length of this table.</summary>
    private const int PageHeaderLength = 27;

    /// <summary>Where a page's header tells how many frames the sound has up to the end of the page.</summary>
    private const int FramesInPage = 6;

    /// <summary>Where the sound's first packet has these values.</summary>
    private const int ChannelsInPacket = 11, FrequencyInPacket = 12;

    /// <summary>Reads from a file's first and last page what sound it holds, and how long it is.</summary>
    /// <exception cref="InvalidDataException">It holds no Vorbis sound.</exception>
    public static OggHeader Read(ReadOnlySpan<byte> data)
    {
        if (data.Length <= PageHeaderLength) throw NoVorbis();
        var packet = PageHeaderLength + data[PageHeaderLength - 1];
        var lastPage = data.LastIndexOf("OggS"u8);
        var isComplete = data.Length >= packet + FrequencyInPacket + sizeof(int) && data.Length >= lastPage + FramesInPage + sizeof(long);
        if (!isComplete || !data[packet..].StartsWith("\x01vorbis"u8)) throw NoVorbis();

        return new OggHeader(
            Channels: data[packet + ChannelsInPacket],
            Frequency: BinaryPrimitives.ReadInt32LittleEndian(data[(packet + FrequencyInPacket)..]),
            Frames: BinaryPrimitives.ReadInt64LittleEndian(data[(lastPage + FramesInPage)..]));
    }

    private static InvalidDataException NoVorbis() => new("It holds no Vorbis sound.");
}
