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
    public void An_image_whose_header_claims_a_huge_size_is_not_read(int height, bool isRead)
    {
        var png = new Texture2D(4, 4).ToPng();

        // After 8 bytes of signature comes the header chunk: its length, its name, the width, the height and, at its end, a checksum.
        BinaryPrimitives.WriteInt32BigEndian(png.AsSpan(20), height);
        BinaryPrimitives.WriteUInt32BigEndian(png.AsSpan(29), Checksum(png.AsSpan(12, 17)));

        Assert.Equal(isRead, Texture2D.FromImage(png) != null);
    }

    [Fact]
    public void Data_that_are_no_image_give_null() => Assert.Null(Texture2D.FromImage([1, 2, 3]));

    [Theory]
    [InlineData(300, 300)]
    [InlineData(252, 252)]
    [InlineData(50, 50)]
    [InlineData(1000, 300)]
    public void A_photo_is_scaled_down_to_the_longest_side_that_is_allowed(int longestSide, int width)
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
    public void A_photo_is_turned_according_to_its_Exif_orientation(byte orientation, int width, string corner)
    {
        const int longSide = 32, shortSide = 16;
        var stored = new Texture2D(longSide, shortSide);

        // A white square in the upper left corner. Row 0 is the lowest.
        for (var column = 0; column < 8; column++)
            for (var row = shortSide - 8; row < shortSide; row++) stored.SetPixel(column, row, Color.White);
        var jpg = stored.ToJpg();

        // An Exif block with the orientation as its only entry. It follows the two bytes of signature.
        byte[] entry =
            [0xFF, 0xE1, 0, 34, .. "Exif\0\0MM\0*"u8, 0, 0, 0, 8, 0, 1, 1, 0x12, 0, 3, 0, 0, 0, 1, 0, orientation, 0, 0, 0, 0, 0, 0];
        var seen = Texture2D.FromImage([.. jpg[..2], .. entry, .. jpg[2..]])!;

        Assert.Equal((width, width == longSide ? shortSide : longSide), (seen.Width, seen.Height));
        var (x, y) = (corner.EndsWith("left") ? 0 : seen.Width - 1, corner.StartsWith("lower") ? 0 : seen.Height - 1);
        Assert.True(seen.GetPixel(x, y).r > 0.9f);
    }

    /// <summary>The CRC-32 that ends each chunk of a PNG file.</summary>
    private static uint Checksum(ReadOnlySpan<byte> data)
    {
        const uint polynomial = 0xEDB88320;
        var checksum = uint.MaxValue;
        foreach (var part in data)
        {
            checksum ^= part;
            for (var bit = 0; bit < 8; bit++) checksum = checksum >> 1 ^ ((checksum & 1) != 0 ? polynomial : 0);
        }

        return ~checksum;
    }
}
