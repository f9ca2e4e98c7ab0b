using System.Numerics;
using SkiaSharp;

namespace Rollendra.Engine.Ui;

/// <summary>Paints stickers: objects that are cached as pictures while they move. See <see cref="Sticker"/>.</summary>
internal sealed partial class PaintList
{
    /// <summary>Per frame. If many stickers begin to move at once, their pictures are made over several frames.</summary>
    private const int MaxNewStickerPictures = 16;
    private const int MaxStickerSide = 2048;
    private const int MaxStickerPixels = 600_000;

    /// <summary>Number of sticker pictures that were made in this frame.</summary>
    private int newStickerPictures;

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
            // A sticker that doesn't move needs no picture of its own, because PaintPlan caches it together with its surroundings.
            var hasMoved = origin != sticker.Origin;
            if (!hasMoved || newStickerPictures >= MaxNewStickerPictures) return false;
            var area = SKRectI.Ceiling(BoundsOf(first, end, view), true);
            var isTooLarge = Math.Max(area.Width, area.Height) > MaxStickerSide || area.Width * area.Height > MaxStickerPixels;
            if (isTooLarge || !area.IntersectsWith(painter.Canvas.DeviceClipBounds)) return false;
            newStickerPictures++;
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
            var item = steps[i].Item;
            if (item is not IPainted painted) continue;
            var rect = (RectTransform)item.Transform;
            var matrix = MatrixOf(rect, view);

            // SkewY isn't needed, because a rotation changes SkewX too.
            hash.Add(HashCode.Combine(item, painted.Trace.Version, rect.Size, matrix.ScaleX, matrix.ScaleY, matrix.SkewX));
            hash.Add(HashCode.Combine(ToQuarters(matrix.TransX - origin.X), ToQuarters(matrix.TransY - origin.Y)));
        }

        return hash.ToHashCode();

        // Rounds to quarters of a pixel. With the usual 0.5, positions such as 1/8 would lie exactly between two results, so that tiny
        // rounding errors would change the hash. With 0.37, the limits lie at uncommon fractions.
        static int ToQuarters(float pixels) => (int)MathF.Floor(pixels * 4 + 0.37f);
    }
}
