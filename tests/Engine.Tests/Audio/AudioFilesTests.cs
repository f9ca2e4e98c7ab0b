using Rollendra.Engine.App;
using Rollendra.Engine.Audio;
using Xunit;

namespace Rollendra.Engine.Tests.Audio;

public sealed class AudioFilesTests
{
    private static readonly string tone = Path.Combine(AppContext.BaseDirectory, "Audio", "tone.ogg");

    private static float Peak(AudioClip clip)
    {
        clip.Prepare();
        Background.Finish();
        return clip.Samples!.Max() / (float)short.MaxValue;
    }

    [Fact]
    public async Task Reads_ogg_vorbis()
    {
        var clip = await AudioFiles.ReadAsync(tone);
        Assert.Equal(("tone", 2, 44100), (clip.Name, clip.Channels, clip.Frequency));
        Assert.Equal(1, clip.Length, 0.001f);
        Assert.Equal(0.125f, Peak(clip), 0.01f);
    }

    [Theory]
    [InlineData(1, 8)]
    [InlineData(1, 16)]
    [InlineData(2, 16)]
    [InlineData(2, 24)]
    public void Reads_wave(int channels, int bits)
    {
        var clip = AudioFiles.Open("wave", Wave(channels, bits, frames: 100));
        Assert.Equal((channels, 100, 22050), (clip.Channels, clip.Frames, clip.Frequency));
        Assert.Equal(0.5f, Peak(clip), 0.01f);
    }

    [Fact]
    public void An_unreadable_sound_is_named_in_the_log_and_silent()
    {
        LoggedErrors.Expect("Cannot read the sound");
        using var heard = new HeardLog();
        var broken = Path.GetTempFileName();
        try
        {
            foreach (var data in new[] { "no sound", "OggS but no more", "RIFF????WAVE" })
            {
                File.WriteAllText(broken, data);
                Assert.Equal(0, Peak(AudioFiles.Load(broken)));
            }

            Assert.Equal(0, Peak(AudioFiles.Load("/no/such/file.ogg")));
            Assert.Equal(4, heard.Problems.Count);
            Assert.All(heard.Problems.Take(3), line => Assert.Contains(broken, line));
        }
        finally
        {
            File.Delete(broken);
        }
    }

    [Fact]
    public void A_damaged_end_stays_silent()
    {
        LoggedErrors.Expect("is damaged");
        var data = File.ReadAllBytes(tone);
        var middle = data.Length * 3 / 4;
        data.AsSpan(middle, 400).Fill(0x55);
        var clip = AudioFiles.Open("damaged", data);
        Assert.True(Peak(clip) > 0.1f);
        Assert.Equal(clip.Frames, clip.Ready);
    }

    /// <summary>With a sample rate of 2 GHz, so that the sound seems to last only two seconds.</summary>
    [Fact]
    public void A_sound_with_more_frames_than_can_be_counted_is_refused()
    {
        var data = File.ReadAllBytes(tone);
        data.AsSpan(data.AsSpan().IndexOf("vorbis"u8) + 11, 4).Fill(0x7F);
        data[data.AsSpan().LastIndexOf("OggS"u8) + 10] = 1;
        Assert.Throws<InvalidDataException>(() => AudioFiles.Open("endless", data));
    }

    /// <summary>The values of these tables alone would take 4 TB.</summary>
    [Fact]
    public void A_small_file_that_asks_for_huge_tables_is_refused()
    {
        var data = File.ReadAllBytes(tone);
        var table = data.AsSpan().IndexOf("BCV"u8);
        data.AsSpan(table + 3, 5).Fill(0xFF);
        WriteChecksum(data.AsSpan(data.AsSpan(0, table).LastIndexOf("OggS"u8)..));
        Assert.Throws<InvalidDataException>(() => VorbisTables.Check(data));
        VorbisTables.Check(File.ReadAllBytes(tone));
    }

    /// <summary>Writes a page's checksum, because readers skip pages with a wrong one.</summary>
    private static void WriteChecksum(Span<byte> page)
    {
        const int checksumOffset = 22, header = 27;
        var length = header + page[header - 1];
        foreach (var part in page.Slice(header, page[header - 1])) length += part;
        page.Slice(checksumOffset, sizeof(uint)).Clear();
        var sum = 0u;
        foreach (var value in page[..length])
        {
            sum ^= (uint)value << 24;
            for (var bit = 0; bit < 8; bit++) sum = sum << 1 ^ (sum >> 31) * 0x04C11DB7;
        }

        System.Buffers.Binary.BinaryPrimitives.WriteUInt32LittleEndian(page[checksumOffset..], sum);
    }

    private static byte[] Wave(int channels, int bits, int frames)
    {
        var size = channels * bits / 8;
        var data = new MemoryStream();
        using var writer = new BinaryWriter(data);
        writer.Write("RIFF"u8);
        writer.Write(36 + frames * size);
        writer.Write("WAVEfmt "u8);
        writer.Write(16);
        writer.Write((short)1);
        writer.Write((short)channels);
        writer.Write(22050);
        writer.Write(22050 * size);
        writer.Write((short)size);
        writer.Write((short)bits);
        writer.Write("data"u8);
        writer.Write(frames * size);
        for (var i = 0; i < frames * channels; i++)
        {
            if (bits == 8) writer.Write((byte)192);
            if (bits == 16) writer.Write((short)0x4000);
            if (bits == 24) writer.Write([0, 0, 0x40]);
        }

        return data.ToArray();
    }
}
