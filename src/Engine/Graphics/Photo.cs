using System.Runtime.InteropServices;
using SkiaSharp;

namespace Rollendra.Engine.Graphics;

/// <summary>Turns photos upright: cameras store a picture as their sensor saw it, and separately how they were held.</summary>
internal static class Photo
{
    /// <summary>Rotates and mirrors a picture according to the file that it was read from.</summary>
    public static Texture2D? Turn(Texture2D? stored, byte[] file)
    {
        if (stored is null) return null;
        using var data = SKData.CreateCopy(file);
        using var codec = SKCodec.Create(data);
        if (codec.EncodedOrigin == SKEncodedOrigin.TopLeft) return stored;

        // The first four orientations only mirror the picture, if at all; the other four also swap its rows and columns.
        var way = codec.EncodedOrigin - SKEncodedOrigin.TopLeft;
        var (fromRight, fromBottom, isSideways) = (way % 4 is 1 or 2, way % 4 is 2 or 3, way >= 4);
        var turned = isSideways ? new Texture2D(stored.Height, stored.Width) : new Texture2D(stored.Width, stored.Height);
        var from = MemoryMarshal.Cast<byte, int>(stored.Pixels.AsSpan());
        var to = MemoryMarshal.Cast<byte, int>(turned.Pixels.AsSpan());
        for (var y = 0; y < turned.Height; y++)
        {
            for (var x = 0; x < turned.Width; x++)
            {
                var column = fromRight ? turned.Width - 1 - x : x;
                var row = fromBottom ? turned.Height - 1 - y : y;
                if (isSideways) (column, row) = (row, column);
                to[(turned.Height - 1 - y) * turned.Width + x] = from[(stored.Height - 1 - row) * stored.Width + column];
            }
        }

        turned.Apply();
        return turned;
    }
}
