using System.Runtime.InteropServices;
using SkiaSharp;

namespace Rollendra.Engine.Graphics;

/// <summary>Applies the orientation stored in photos. Cameras save the pixels in the same order however they are held.</summary>
internal static class Photo
{
    /// <summary>Rotates and mirrors a decoded picture as its file demands. Returns the same texture if it is upright already.</summary>
    public static Texture2D? TurnUpright(Texture2D? stored, byte[] file)
    {
        if (stored is null) return null;
        using var data = SKData.CreateCopy(file);
        using var codec = SKCodec.Create(data);
        if (codec.EncodedOrigin == SKEncodedOrigin.TopLeft) return stored;

        // The names say where the first stored row and the first stored column belong in the upright picture. With RightTop, for example,
        // the first row is its right edge, and the first column its top edge.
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

                // Rows are counted from the top here, but textures start with the bottom row.
                var storedIndex = (stored.Height - 1 - row) * stored.Width + column;
                uprightPixels[(upright.Height - 1 - y) * upright.Width + x] = storedPixels[storedIndex];
            }
        }

        upright.Apply();
        return upright;
    }
}
