using System.Buffers.Binary;

namespace Rollendra.Engine.Audio;

/// <summary>The header of an Ogg Vorbis file, read without the costly set-up of a decoder.</summary>
internal readonly record struct OggHeader(int Channels, int Frequency, long Frames)
{
    private const int PageHeader = 27;

    /// <exception cref="InvalidDataException">It holds no Vorbis sound.</exception>
    public static OggHeader Read(ReadOnlySpan<byte> data)
    {
        var packet = data.Length > PageHeader ? PageHeader + data[PageHeader - 1] : 0;
        var lastPage = data.LastIndexOf("OggS"u8);
        if (packet == 0 || data.Length < packet + 16 || !data[packet..].StartsWith("\x01vorbis"u8) || data.Length < lastPage + 14)
            throw new InvalidDataException("It holds no Vorbis sound.");

        return new OggHeader(data[packet + 11], BinaryPrimitives.ReadInt32LittleEndian(data[(packet + 12)..]),
            BinaryPrimitives.ReadInt64LittleEndian(data[(lastPage + 6)..]));
    }
}
