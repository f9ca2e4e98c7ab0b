using System.Numerics;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

internal sealed partial class PaintList
{
    /// <summary>Per frame. If many stickers begin to move at once, their pictures are made over several frames.</summary>
    private const int MaxNewPictures = 16;
    private const int MaxStickerSide = 2048;
    private const int MaxStickerPixels = 600_000;

    /// <summary>Number of sticker pictures that were made in this frame.</summary>
    private int newPictures;

    /// <summary>Shows a sticker's picture, and creates it first if necessary. False if the sticker has to be painted without one.</summary>
    private bool TryPaintSticker(Painter painter, int index, in Matrix4x4 view)
    {
        var sticker = (Sticker)steps[index].Item!;
        var (first, end) = (index + 1, steps[index].End);
        var origin = MatrixOf((RectTransform)sticker.Transform, view).MapPoint(0, 0);
        var look = HashLook(first, end, origin, view);
        if (look != sticker.Look)
        {
            // No picture is made yet, because the look may change again in the next frame.
            sticker.ChangeLook(look, origin);
            return false;
        }

        if (sticker.Picture is null)
        {
            // A sticker that doesn't move needs no picture of its own, because the paint plan caches it.
            var hasMoved = origin != sticker.Origin;
            if (!hasMoved || newPictures >= MaxNewPictures) return false;
            var area = SKRectI.Ceiling(BoundsOf(first, end, view), true);
            var isTooLarge = Math.Max(area.Width, area.Height) > MaxStickerSide || area.Width * area.Height > MaxStickerPixels;
            if (isTooLarge || !area.IntersectsWith(painter.Canvas.DeviceClipBounds)) return false;
            newPictures++;
            sticker.Picture = MakePicture(painter, first, end, area, view);
            sticker.Origin = origin;
            sticker.Area = area;
        }

        var moved = origin - sticker.Origin;
        painter.Canvas.ResetMatrix();
        painter.Canvas.DrawImage(sticker.Picture, sticker.Area.Left + MathF.Round(moved.X), sticker.Area.Top + MathF.Round(moved.Y),
            SKSamplingOptions.Default, painter.Tint(Maths.Color.White, null));
        return true;
    }

    /// <summary>Returns a hash of what these steps look like, with positions relative to the origin.</summary>
    private int HashLook(int first, int end, SKPoint origin, in Matrix4x4 view)
    {
        var hash = new HashCode();
        for (var i = first; i < end; i++)
        {
            if (steps[i].Item is not ({ } item and IPainted painted)) continue;
            var rect = (RectTransform)item.Transform;
            var matrix = MatrixOf(rect, view);
            hash.Add(HashCode.Combine(item, painted.Trace.Version, rect.Size, matrix.ScaleX, matrix.ScaleY, matrix.SkewX));
            hash.Add(HashCode.Combine(ToQuarters(matrix.TransX - origin.X), ToQuarters(matrix.TransY - origin.Y)));
        }

        return hash.ToHashCode();

        // Rounds to quarters of a pixel. Adding 0.5 would put eighths of a pixel exactly between two results, where tiny errors change the
        // hash. With 0.37, common fractions aren't affected.
        static int ToQuarters(float pixels) => (int)MathF.Floor(pixels * 4 + 0.37f);
    }
}
