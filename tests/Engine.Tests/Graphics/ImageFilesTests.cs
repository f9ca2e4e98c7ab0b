using System.Buffers.Binary;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Maths;
using Xunit;

namespace Rollendra.Engine.Tests.Graphics;

public sealed class ImageFilesTests
{
    [Theory]
    [InlineData(4, true)]
    [InlineData(60000, false)]
    public void A_picture_that_claims_to_be_huge_is_not_read(int height, bool isRead)
    {
        var png = new Texture2D(4, 4).ToPng();

        // After 8 bytes of signature comes the header chunk: its length, its name, the width, the height and, at its end, a checksum.
        BinaryPrimitives.WriteInt32BigEndian(png.AsSpan(20), height);
        BinaryPrimitives.WriteUInt32BigEndian(png.AsSpan(29), Checksum(png.AsSpan(12, 17)));

        Assert.Equal(isRead, Texture2D.FromImage(png) != null);
    }

    [Fact]
    public void What_is_no_picture_gives_none() => Assert.Null(Texture2D.FromImage([1, 2, 3]));

    [Theory]
    [InlineData(300, 300)]
    [InlineData(252, 252)]
    [InlineData(50, 50)]
    [InlineData(1000, 300)]
    public void A_photo_is_shrunk_until_no_side_is_longer(int longestSide, int width)
    {
        var photo = new Texture2D(300, 150).ToJpg();

        var read = Texture2D.FromImage(photo, longestSide)!;

        Assert.Equal((width, width / 2), (read.Width, read.Height));
    }

    /// <param name="corner">Where the upper left corner of the stored picture must appear.</param>
    [Theory]
    [InlineData(1, 32, "upper left")]
    [InlineData(2, 32, "upper right")]
    [InlineData(3, 32, "lower right")]
    [InlineData(4, 32, "lower left")]
    [InlineData(5, 16, "upper left")]
    [InlineData(6, 16, "upper right")]
    [InlineData(7, 16, "lower right")]
    [InlineData(8, 16, "lower left")]
    public void A_photo_is_seen_as_its_camera_was_held(byte orientation, int width, string corner)
    {
        var stored = new Texture2D(32, 16);
        for (var i = 0; i < 64; i++) stored.SetPixel(i % 8, 15 - i / 8, Color.White);
        var jpg = stored.ToJpg();

        // An Exif block with the orientation as its only entry. It follows the two bytes of signature.
        byte[] entry =
            [0xFF, 0xE1, 0, 34, .. "Exif\0\0MM\0*"u8, 0, 0, 0, 8, 0, 1, 1, 0x12, 0, 3, 0, 0, 0, 1, 0, orientation, 0, 0, 0, 0, 0, 0];
        var seen = Texture2D.FromImage([.. jpg[..2], .. entry, .. jpg[2..]])!;

        Assert.Equal((width, 48 - width), (seen.Width, seen.Height));
        var (x, y) = (corner.EndsWith("left") ? 0 : seen.Width - 1, corner.StartsWith("lower") ? 0 : seen.Height - 1);
        Assert.True(seen.GetPixel(x, y).r > 0.9f);
    }

    private static uint Checksum(ReadOnlySpan<byte> data)
    {
        var checksum = uint.MaxValue;
        foreach (var part in data)
        {
            checksum ^= part;
            for (var bit = 0; bit < 8; bit++) checksum = checksum >> 1 ^ ((checksum & 1) != 0 ? 0xEDB88320 : 0);
        }

        return ~checksum;
    }
}
