using NVorbis.Contracts;
using NVorbis.Ogg;

namespace Rollendra.Engine.Audio;

/// <summary>
/// Measures the tables of an Ogg Vorbis file (its "codebooks") before a decoder creates them. A file of a kilobyte can ask for gigabytes.
/// </summary>
internal static class VorbisTables
{
    /// <summary>Limit for the numbers in all tables together. The game's music needs a fortieth of this.</summary>
    private const long MaxNumbers = 10_000_000;

    /// <summary>Additional memory that the decoder needs for each entry, measured in numbers.</summary>
    private const int EntryOverhead = 16;

    /// <summary>Length of the packet's header: a type byte and the word "vorbis".</summary>
    private const int HeaderBits = 7 * 8;

    /// <summary>Marks the beginning of each table.</summary>
    private const int TableStart = 0x564342;

    /// <summary>Throws if the decoder would need too much memory for the tables.</summary>
    /// <exception cref="InvalidDataException">The tables would be too large.</exception>
    public static void Check(byte[] data)
    {
        var size = 0L;
        using var reader = new ContainerReader(new MemoryStream(data), closeOnDispose: true);

        // The reader searches the file for streams until this callback returns true. All of them have to be measured, because the decoder
        // may use any. If there is only one, the search stops there to save time.
        var hasOneStream = CountStreams(data) == 1;
        reader.NewStreamCallback = stream =>
        {
            size += MeasureTables(stream);
            return hasOneStream || size > MaxNumbers;
        };
        reader.TryInit();
        if (size > MaxNumbers) throw new InvalidDataException("Its tables are too large.");
    }

    private static int CountStreams(ReadOnlySpan<byte> data)
    {
        // Each stream has exactly one page with this flag.
        const int flagsOffset = 5, firstPageFlag = 2;
        var count = 0;
        while (true)
        {
            var page = data.IndexOf("OggS"u8);
            if (page < 0) return count;
            if (page + flagsOffset < data.Length && (data[page + flagsOffset] & firstPageFlag) != 0) count++;
            data = data[(page + "OggS"u8.Length)..];
        }
    }

    /// <summary>
    /// Returns how many numbers the tables of a stream contain, including the <see cref="EntryOverhead"/>. The third packet of the stream
    /// describes the tables.
    /// </summary>
    private static long MeasureTables(IPacketProvider stream)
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

    /// <summary>Skips the first part of a table, which contains the length of each entry's code.</summary>
    private static void SkipCodeLengths(IPacket packet, long entries)
    {
        const int lengthBits = 5;
        var isOrdered = packet.ReadBits(1) == 1;
        if (isOrdered)
        {
            // The entries are sorted by the length of their codes. The table gives the shortest length, and then the number of entries for
            // this length, for the next one, and so on.
            packet.SkipBits(lengthBits);
            var counted = 0L;
            while (counted < entries && !packet.IsShort) counted += (long)packet.ReadBits(BitsOf(entries - counted));
            return;
        }

        // In a sparse table, a bit before each length tells whether the entry is used. If not, it has no length.
        var isSparse = packet.ReadBits(1) == 1;
        for (var i = 0L; i < entries && !packet.IsShort; i++)
            if (!isSparse || packet.ReadBits(1) == 1) packet.SkipBits(lengthBits);
    }

    /// <summary>Skips the second part of a table, which contains the numbers for the entries.</summary>
    private static void SkipNumbers(IPacket packet, long entries, long dimensions)
    {
        const int none = 0, sharedByEntries = 1;
        const int offsetAndScaleBits = 2 * 32;
        var kind = packet.ReadBits(4);
        if (kind == none) return;
        packet.SkipBits(offsetAndScaleBits);
        var bitsOfNumber = (int)packet.ReadBits(4) + 1;

        // Skip a flag that only matters for decoding.
        packet.SkipBits(1);

        // With n shared numbers, each entry is one of their n^dimensions combinations. The file only gives the number of entries.
        var numbers = kind == sharedByEntries ? FloorRoot(entries, dimensions) : entries * dimensions;
        for (var i = 0L; i < numbers && !packet.IsShort; i++) packet.SkipBits(bitsOfNumber);
    }

    private static int BitsOf(long number) => 64 - System.Numerics.BitOperations.LeadingZeroCount((ulong)number);

    /// <summary>Returns the root, rounded down: the largest whole number n for which n^degree &lt;= value.</summary>
    private static long FloorRoot(long value, long degree)
    {
        if (degree == 0) return 0;
        var n = (long)Math.Pow(value, 1.0 / degree);

        // Correct rounding errors of Math.Pow().
        while (Math.Pow(n + 1, degree) <= value) n++;
        while (Math.Pow(n, degree) > value) n--;
        return n;
    }
}
