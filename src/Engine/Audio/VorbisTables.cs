using NVorbis.Contracts;
using NVorbis.Ogg;

namespace Rollendra.Engine.Audio;

/// <summary>
/// Measures the tables that an Ogg Vorbis file needs before a decoder makes them, because a file of a kilobyte can ask for gigabytes.
/// </summary>
internal static class VorbisTables
{
    /// <summary>How many numbers all tables together may hold. The game's music needs a fortieth of this.</summary>
    private const long MaxNumbers = 10_000_000;

    /// <summary>The memory that the decoder needs for each entry besides its numbers, counted in numbers too.</summary>
    private const int EntryOverhead = 16;

    /// <summary>The header of the packet with the tables: its kind and the word "vorbis".</summary>
    private const int HeaderBits = 7 * 8;

    /// <summary>With this number, each table begins.</summary>
    private const int TableStart = 0x564342;

    /// <summary>Checks how much memory the tables of a sound would take, before the decoder makes them.</summary>
    /// <exception cref="InvalidDataException">The tables would be too large.</exception>
    public static void Check(byte[] data)
    {
        var size = 0L;
        using var pages = new ContainerReader(new MemoryStream(data), closeOnDispose: true);

        // The reader stops at the first stream that is accepted. Of several streams the decoder may take any, so all of them are refused
        // here until each has been measured. A single one is accepted, because looking for more would take time.
        var isAlone = CountStreams(data) == 1;
        pages.NewStreamCallback = stream =>
        {
            size += SizeOf(stream);
            return isAlone || size > MaxNumbers;
        };
        pages.TryInit();
        if (size > MaxNumbers) throw new InvalidDataException("Its tables are too large.");
    }

    private static int CountStreams(ReadOnlySpan<byte> data)
    {
        // Each stream has one page whose flags mark it as the first.
        const int flags = 5, isFirst = 2;
        var count = 0;
        while (true)
        {
            var page = data.IndexOf("OggS"u8);
            if (page < 0) return count;
            if (page + flags < data.Length && (data[page + flags] & isFirst) != 0) count++;
            data = data[(page + "OggS"u8.Length)..];
        }
    }

    /// <summary>The size of a stream's tables, which its third packet describes.</summary>
    private static long SizeOf(IPacketProvider stream)
    {
        stream.GetNextPacket()?.Done();
        stream.GetNextPacket()?.Done();
        if (stream.GetNextPacket() is not { } packet) return 0;

        var size = 0L;
        packet.SkipBits(HeaderBits);
        for (var tablesLeft = packet.ReadBits(8) + 1; tablesLeft > 0 && size <= MaxNumbers; tablesLeft--)
        {
            if (packet.IsShort || packet.ReadBits(24) != TableStart) break;
            var dimensions = (long)packet.ReadBits(16);
            var entries = (long)packet.ReadBits(24);
            size += entries * (dimensions + EntryOverhead);
            if (size > MaxNumbers) break;
            SkipCodeLengths(packet, entries);
            SkipNumbers(packet, entries, dimensions);
        }

        packet.Done();
        return size;
    }

    /// <summary>Skips the first part of a table, which has the length of each entry's code.</summary>
    private static void SkipCodeLengths(IPacket packet, long entries)
    {
        const int lengthBits = 5;
        var isOrdered = packet.ReadBits(1) == 1;
        if (isOrdered)
        {
            // The first length is followed by the number of entries that have it, then by the number of those with the next length, and
            // so on.
            packet.SkipBits(lengthBits);
            var known = 0L;
            while (known < entries && !packet.IsShort) known += (long)packet.ReadBits(BitsOf(entries - known));
            return;
        }

        // In a sparse table, a bit before each length tells whether the entry is used. If not, it has no length.
        var isSparse = packet.ReadBits(1) == 1;
        for (var i = 0L; i < entries && !packet.IsShort; i++)
            if (!isSparse || packet.ReadBits(1) == 1) packet.SkipBits(lengthBits);
    }

    /// <summary>Skips the second and last part of a table, which has the numbers from which the entries are made.</summary>
    private static void SkipNumbers(IPacket packet, long entries, long dimensions)
    {
        const int none = 0, sharedByEntries = 1;
        const int rangeBits = 2 * 32;
        var kind = packet.ReadBits(4);
        if (kind == none) return;
        packet.SkipBits(rangeBits);
        var bitsOfNumber = (int)packet.ReadBits(4) + 1;

        // A flag that only matters for decoding.
        packet.SkipBits(1);
        var numbers = kind == sharedByEntries ? Root(entries, dimensions) : entries * dimensions;
        for (var i = 0L; i < numbers && !packet.IsShort; i++) packet.SkipBits(bitsOfNumber);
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
