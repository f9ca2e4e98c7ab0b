using System.Numerics;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

internal sealed partial class PaintList
{
    /// <summary>Per frame: if a hundred stickers begin to move at once, their pictures are made over several frames.</summary>
    private const int MaxNewStickers = 16;
    private const int MaxStickerSide = 2048;
    private const int MaxStickerPixels = 600_000;

    private int newStickers;

    /// <summary>Shows a sticker's picture, and makes it first if necessary. False if the sticker has to be painted without one.</summary>
    private bool PaintSticker(Painter painter, int index, in Matrix4x4 view)
    {
        var sticker = (Sticker)steps[index].Item!;
        var (first, end) = (index + 1, steps[index].End);
        var origin = MatrixOf((RectTransform)sticker.Transform, view).MapPoint(0, 0);
        var look = HashLook(first, end, origin, view);
        if (look != sticker.Look)
        {
            sticker.ChangeLook(look, origin);
            return false;
        }

        if (sticker.Picture is null)
        {
            // A sticker that rests needs no picture of its own, because the paint plan caches it.
            var isResting = origin == sticker.Origin;
            if (isResting || newStickers >= MaxNewStickers) return false;
            var area = SKRectI.Ceiling(BoundsOf(first, end, view), true);
            var isTooLarge = Math.Max(area.Width, area.Height) > MaxStickerSide || area.Width * area.Height > MaxStickerPixels;
            if (isTooLarge || !area.IntersectsWith(painter.Canvas.DeviceClipBounds)) return false;
            newStickers++;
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

    /// <summary>A hash of everything that some steps show, with places relative to the origin.</summary>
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

        // Rounds to quarters of a pixel. The offset keeps whole distances away from the rounding limits, where they would flicker.
        static int ToQuarters(float pixels) => (int)MathF.Floor(pixels * 4 + 0.37f);
    }
}
