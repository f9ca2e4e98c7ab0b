/*
 * Checks reading of Ogg Vorbis and wave sounds, both intact and damaged. The Ogg tests start from
 * tone.ogg and overwrite chosen bytes in memory, while Wave builds its files from nothing. Peak
 * decodes a clip and gives one number to compare, so a wrong sample format shows up as a wrong
 * amplitude. Load turns an unreadable file into a silent clip and a log entry, whereas Open and
 * VorbisTables.Check throw on the oversized data here.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Audio;
using Xunit;

namespace Rollendra.Engine.Tests.Audio;

public sealed class AudioFilesTests
{
    private static readonly string tone = Path.Combine(AppContext.BaseDirectory, "Audio", "tone.ogg");

    /// <summary>
    /// Gives the greatest positive sample as a fraction of 32767, so 0x4000 becomes about 0.5.
    /// Samples is read only after Background.Finish, when the work started by Prepare is done.
    /// </summary>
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
        using var heard = new LogRecorder();
        var broken = Path.GetTempFileName();
        try
        {
            foreach (var data in new[] { "no sound", "OggS but no more", "RIFF????WAVE" })
            {
                File.WriteAllText(broken, data);
                Assert.Equal(0, Peak(AudioFiles.Load(broken)));
            }

            Assert.Equal(0, Peak(AudioFiles.Load("/no/such/file.ogg")));
            // Three broken contents and one missing file make four problems. The last concerns
            // another path, so only the first three must name the temporary file.
            Assert.Equal(4, heard.Problems.Count);
            Assert.All(heard.Problems.Take(3), line => Assert.Contains(broken, line));
        }
        finally
        {
            File.Delete(broken);
        }
    }

    [Fact]
    public void A_sound_with_damaged_data_can_still_be_played()
    {
        LoggedErrors.Expect("is damaged");
        var data = File.ReadAllBytes(tone);
        var damageStart = data.Length * 3 / 4;
        // The first three quarters stay intact, so the peak must still come close to the tone's
        // 0.125.
        data.AsSpan(damageStart, 400).Fill(0x55);

        var clip = AudioFiles.Open("damaged", data);

        Assert.True(Peak(clip) > 0.1f);
        // Damage must not shorten the clip: the decoded frames still have to match the announced
        // count.
        Assert.Equal(clip.Frames, clip.DecodedFrames);
    }

    /// <summary>With a sample rate of 2 GHz, so that the sound seems to last only two seconds.</summary>
    [Fact]
    public void A_sound_with_too_many_frames_is_refused()
    {
        var data = File.ReadAllBytes(tone);

        // The values lie 5 bytes after "vorbis" and 2 after "OggS".
        var sampleRate = data.AsSpan().IndexOf("vorbis"u8) + 6 + 5;
        // The last page is the one to change, because its position field gives the length of the
        // whole stream.
        var frameCount = data.AsSpan().LastIndexOf("OggS"u8) + 4 + 2;
        // Gives 0x7F7F7F7F, or 2,139,062,143 Hz. At that rate 2³² frames last 2.008 s, so a limit
        // on seconds alone would let them pass.
        data.AsSpan(sampleRate, 4).Fill(0x7F);
        data[frameCount + 4] = 1; // 2³² frames more

        Assert.Throws<InvalidDataException>(() => AudioFiles.Open("endless", data));
    }

    /// <summary>The values of these tables alone would take 4 TB.</summary>
    [Fact]
    public void A_small_file_that_asks_for_huge_tables_is_refused()
    {
        var data = File.ReadAllBytes(tone);
        var table = data.AsSpan().IndexOf("BCV"u8);
        // The nearest "OggS" before the table starts the page that holds it, whose checksum the
        // change below makes wrong.
        var page = data.AsSpan(0, table).LastIndexOf("OggS"u8);

        // After "BCV", 5 bytes give the table's dimensions and entries.
        data.AsSpan(table + 3, 5).Fill(0xFF);
        WriteChecksum(data.AsSpan(page));

        Assert.Throws<InvalidDataException>(() => VorbisTables.Check(data));
        // The unchanged file passes, which shows that the refusal comes from the five overwritten
        // bytes.
        VorbisTables.Check(File.ReadAllBytes(tone));
    }

    /// <summary>Writes a page's checksum, a CRC-32, because readers skip pages with a wrong one.</summary>
    private static void WriteChecksum(Span<byte> page)
    {
        const int checksumOffset = 22, headerLength = 27;
        const uint polynomial = 0x04C11DB7;
        // The header's last byte counts the parts, and one length byte for each follows. Parts of
        // 255 and 10 bytes give 27 + 2 + 265 = 294 bytes.
        var partCount = page[headerLength - 1];
        var length = headerLength + partCount;
        foreach (var partLength in page.Slice(headerLength, partCount)) length += partLength;
        // The checksum covers its own field as zeros, so the old value must be cleared before the
        // loop.
        page.Slice(checksumOffset, sizeof(uint)).Clear();
        var sum = 0u;
        foreach (var value in page[..length])
        {
            sum ^= (uint)value << 24;
            // sum >> 31 is 1 or 0, so the polynomial is applied only if the bit shifted out was
            // set. Ogg starts from 0 and doesn't invert the result, so a common CRC-32 function
            // would give another value.
            for (var bit = 0; bit < 8; bit++) sum = (sum << 1) ^ ((sum >> 31) * polynomial);
        }

        System.Buffers.Binary.BinaryPrimitives.WriteUInt32LittleEndian(page[checksumOffset..], sum);
    }

    /// <summary>Every sample has half of the greatest amplitude.</summary>
    private static byte[] Wave(int channels, int bits, int frames)
    {
        // The 36 bytes are those between the size field and the samples: "WAVEfmt " 8, format
        // length 4, format 16, "data" 4 and data length 4.
        const int frequency = 22050, formatLength = 16, headerLength = 36;
        // BinaryWriter picks the field's width from the type, so this and the casts to short below
        // must stay 2 bytes wide.
        const short uncompressed = 1;
        var frameSize = channels * bits / 8;
        var data = new MemoryStream();
        using var writer = new BinaryWriter(data);
        writer.Write("RIFF"u8);
        // Leaves out "RIFF" and this field itself. 100 frames of 2 channels with 24 bits give 36 +
        // 600 = 636.
        writer.Write(headerLength + frames * frameSize);
        writer.Write("WAVEfmt "u8);
        writer.Write(formatLength);
        writer.Write(uncompressed);
        writer.Write((short)channels);
        writer.Write(frequency);
        writer.Write(frequency * frameSize);
        writer.Write((short)frameSize);
        writer.Write((short)bits);
        writer.Write("data"u8);
        writer.Write(frames * frameSize);
        for (var i = 0; i < frames * channels; i++)
        {
            // With 8 bits, 128 is silence.
            if (bits == 8) writer.Write((byte)(128 + 64));
            if (bits == 16) writer.Write((short)0x4000);
            // The lowest byte comes first, so this is 0x400000, half of 0x800000.
            if (bits == 24) writer.Write([0, 0, 0x40]);
        }

        return data.ToArray();
    }
}
