using NVorbis.Contracts;
using NVorbis.Ogg;

namespace Rollendra.Engine.Audio;

/// <summary>
/// Measures the tables that an Ogg Vorbis file needs before a decoder makes them, because a file of a kilobyte can ask for gigabytes.
/// </summary>
internal static class VorbisTables
{
    /// <summary>How many numbers all tables together may hold. The game's music needs a fortieth of this.</summary>
    private const long Most = 10_000_000;

    /// <summary>The memory that the decoder needs for each entry besides its numbers, counted in numbers too.</summary>
    private const int Entry = 16;

    private const int HeaderBits = 7 * 8;
    private const int Sync = 0x564342;

    /// <exception cref="InvalidDataException">The tables would be too large.</exception>
    public static void Check(byte[] data)
    {
        var size = 0L;
        using var pages = new ContainerReader(new MemoryStream(data), closeOnDispose: true);

        // All streams are measured, since the decoder may take any of them: each is refused, so that the reader goes on to the next. If a
        // file has only one stream, it is accepted, because looking for more would take time.
        var isAlone = CountStreams(data) == 1;
        pages.NewStreamCallback = stream =>
        {
            size += SizeOf(stream);
            return isAlone || size > Most;
        };
        pages.TryInit();
        if (size > Most) throw new InvalidDataException("Its tables are too large.");
    }

    private static int CountStreams(ReadOnlySpan<byte> data)
    {
        const int kind = 5, first = 2;
        var count = 0;
        for (int next; (next = data.IndexOf("OggS"u8)) >= 0; data = data[(next + 4)..])
            if (next + kind < data.Length && (data[next + kind] & first) != 0) count++;
        return count;
    }

    /// <summary>The size of a stream's tables, which its third packet describes.</summary>
    private static long SizeOf(IPacketProvider stream)
    {
        stream.GetNextPacket()?.Done();
        stream.GetNextPacket()?.Done();
        if (stream.GetNextPacket() is not { } packet) return 0;

        var size = 0L;
        packet.SkipBits(HeaderBits);
        for (var left = packet.ReadBits(8) + 1; left > 0 && size <= Most && !packet.IsShort && packet.ReadBits(24) == Sync; left--)
        {
            var dimensions = (long)packet.ReadBits(16);
            var entries = (long)packet.ReadBits(24);
            size += entries * (dimensions + Entry);
            if (size <= Most) Pass(packet, entries, dimensions);
        }

        packet.Done();
        return size;
    }

    /// <summary>Reads on to where the next table begins.</summary>
    private static void Pass(IPacket packet, long entries, long dimensions)
    {
        if (packet.ReadBits(1) == 1)
        {
            packet.SkipBits(5);
            for (var known = 0L; known < entries && !packet.IsShort;) known += (long)packet.ReadBits(BitsOf(entries - known));
        }
        else
        {
            var isSparse = packet.ReadBits(1) == 1;
            for (var i = 0L; i < entries && !packet.IsShort; i++)
                if (!isSparse || packet.ReadBits(1) == 1) packet.SkipBits(5);
        }

        var kind = packet.ReadBits(4);
        if (kind == 0) return;
        packet.SkipBits(64);
        var bits = (int)packet.ReadBits(4) + 1;
        packet.SkipBits(1);
        var values = kind == 1 ? Root(entries, dimensions) : entries * dimensions;
        for (var i = 0L; i < values && !packet.IsShort; i++) packet.SkipBits(bits);
    }

    private static int BitsOf(long number) => 64 - System.Numerics.BitOperations.LeadingZeroCount((ulong)number);

    /// <summary>The largest whole number whose power, with the dimensions as exponent, is at most the number of entries.</summary>
    private static long Root(long entries, long dimensions)
    {
        if (dimensions == 0) return 0;
        var root = (long)Math.Pow(entries, 1.0 / dimensions);
        while (Math.Pow(root + 1, dimensions) <= entries) root++;
        while (Math.Pow(root, dimensions) > entries) root--;
        return root;
    }
}
