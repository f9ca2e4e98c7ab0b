using System.Buffers.Binary;

namespace Rollendra.Engine.Audio;

/// <summary>The properties of an Ogg Vorbis file. Reading only these is much faster than creating a decoder.</summary>
internal readonly record struct OggHeader(int Channels, int Frequency, long Frames)
{
    /// <summary>Length of a page header without the table that follows it.</summary>
    private const int PageHeaderLength = 27;

    /// <summary>Position of the frame count in a page header. It counts from the start of the sound to the end of the page.</summary>
    private const int FramesInPage = 6;

    /// <summary>Positions of these values in the first packet.</summary>
    private const int ChannelsInPacket = 11, FrequencyInPacket = 12;

    /// <summary>Reads channels and frequency from the first page, and the length from the last one.</summary>
    /// <exception cref="InvalidDataException">It holds no Vorbis sound.</exception>
    public static OggHeader Read(ReadOnlySpan<byte> data)
    {
        if (data.Length <= PageHeaderLength) throw NoVorbis();

        // The first packet follows the page header and its table. The header's last byte is the length of this table.
        var tableLength = data[PageHeaderLength - 1];
        var packet = PageHeaderLength + tableLength;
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
