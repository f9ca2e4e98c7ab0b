using System.Runtime.InteropServices;
using SkiaSharp;

namespace Rollendra.Engine.Graphics;

/// <summary>Turns photos upright: cameras store a picture as their sensor saw it, and separately how they were held.</summary>
internal static class Photo
{
    /// <summary>Rotates and mirrors a picture according to the file that it was read from.</summary>
    public static Texture2D? TurnUpright(Texture2D? stored, byte[] file)
    {
        if (stored is null) return null;
        using var data = SKData.CreateCopy(file);
        using var codec = SKCodec.Create(data);
        if (codec.EncodedOrigin == SKEncodedOrigin.TopLeft) return stored;

        // The origin is the corner of the upright picture that the first stored pixel belongs to. In the last four of these orientations,
        // the stored rows are columns of the upright picture.
        var origin = codec.EncodedOrigin;
        var startsRight = origin is SKEncodedOrigin.TopRight or SKEncodedOrigin.BottomRight
            or SKEncodedOrigin.RightTop or SKEncodedOrigin.RightBottom;
        var startsAtBottom = origin is SKEncodedOrigin.BottomLeft or SKEncodedOrigin.BottomRight
            or SKEncodedOrigin.LeftBottom or SKEncodedOrigin.RightBottom;
        var isSideways = origin is SKEncodedOrigin.LeftTop or SKEncodedOrigin.RightTop
            or SKEncodedOrigin.LeftBottom or SKEncodedOrigin.RightBottom;

        var upright = isSideways ? new Texture2D(stored.Height, stored.Width) : new Texture2D(stored.Width, stored.Height);
        var storedPixels = MemoryMarshal.Cast<byte, int>(stored.Pixels.AsSpan());
        var uprightPixels = MemoryMarshal.Cast<byte, int>(upright.Pixels.AsSpan());
        for (var y = 0; y < upright.Height; y++)
        {
            for (var x = 0; x < upright.Width; x++)
            {
                var column = startsRight ? upright.Width - 1 - x : x;
                var row = startsAtBottom ? upright.Height - 1 - y : y;
                if (isSideways) (column, row) = (row, column);

                // Rows are counted from the top here, but textures begin with the lowest one.
                var storedIndex = (stored.Height - 1 - row) * stored.Width + column;
                uprightPixels[(upright.Height - 1 - y) * upright.Width + x] = storedPixels[storedIndex];
            }
        }

        upright.Apply();
        return upright;
    }
}
