using System.Buffers.Binary;
using Rollendra.Engine.Graphics;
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

        // Eight bytes of signature, then the head with its length, name, width and height, and its checksum.
        BinaryPrimitives.WriteInt32BigEndian(png.AsSpan(20), height);
        BinaryPrimitives.WriteUInt32BigEndian(png.AsSpan(29), Checksum(png.AsSpan(12, 17)));

        Assert.Equal(isRead, Texture2D.FromImage(png) != null);
    }

    [Fact]
    public void What_is_no_picture_gives_none() => Assert.Null(Texture2D.FromImage([1, 2, 3]));

    private static uint Checksum(ReadOnlySpan<byte> data)
    {
        var sum = uint.MaxValue;
        foreach (var part in data)
        {
            sum ^= part;
            for (var bit = 0; bit < 8; bit++) sum = sum >> 1 ^ ((sum & 1) != 0 ? 0xEDB88320 : 0);
        }

        return ~sum;
    }
}
