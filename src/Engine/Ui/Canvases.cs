using System.Numerics;
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Scene;
using Vector2 = Rollendra.Engine.Maths.Vector2;

namespace Rollendra.Engine.Ui;

/// <summary>All active canvases, and the order in which they lie over each other.</summary>
internal static class Canvases
{
    private static readonly List<Canvas> all = [];
    private static readonly List<Canvas> ordered = [];
    private static bool reordered;

    /// <summary>Grows whenever something on any canvas looks different.</summary>
    public static long Version { get; private set; }

    public static void Add(Canvas canvas)
    {
        all.Add(canvas);
        MarkReordered(canvas.Transform);
    }

    public static void Remove(Canvas canvas)
    {
        if (all.Remove(canvas)) MarkReordered(canvas.Transform);
    }

    /// <summary>To be called when something on this object looks different.</summary>
    public static void MarkChanged(Transform from)
    {
        Version++;
        for (var at = from; at is not null; at = at.Parent)
            if (at is RectTransform { Canvas: { } canvas }) canvas.Paints.MarkChanged();
    }

    /// <summary>To be called when something has appeared, disappeared or changed its place in the order.</summary>
    public static void MarkReordered(Transform from)
    {
        reordered = true;
        Version++;
        for (var at = from; at is not null; at = at.Parent)
            if (at is RectTransform { Canvas: { } canvas }) canvas.Paints.MarkReordered();
    }

    /// <summary>
    /// The canvases that are painted separately, from the lowest to the highest: boards in the world, players' views, then what covers the
    /// whole window. A canvas inside another one follows right after it.
    /// </summary>
    public static List<Canvas> Ordered
    {
        get
        {
            if (!reordered) return ordered;
            reordered = false;
            ordered.Clear();
            foreach (var canvas in all)
            {
                if (!canvas.StandsAlone) continue;
                var place = ordered.Count;
                while (place > 0 && Above(ordered[place - 1], canvas)) place--;
                ordered.Insert(place, canvas);
            }

            return ordered;
        }
    }

    public static IReadOnlyList<Canvas> All => all;

    /// <summary>Whether the first is painted over the second.</summary>
    public static bool Above(Canvas a, Canvas b) => RankOf(a).CompareTo(RankOf(b)) > 0;

    private static (int Level, int RootOrder, int Root, bool Nested, int Order) RankOf(Canvas canvas)
    {
        var root = canvas.Root;
        return (LevelOf(root), root.SortingOrder, all.IndexOf(root), !ReferenceEquals(root, canvas), canvas.SortingOrder);
    }

    /// <summary>Whether the element lies on a disabled canvas, or in a group that is faded out.</summary>
    /// <param name="fromPointers">Whether a group that lets pointers through counts too.</param>
    public static bool IsHidden(Transform? from, bool fromPointers)
    {
        for (var at = from; at is not null; at = at.Parent)
        {
            if (at is RectTransform { Canvas.Running: false }) return true;
            if (at.GetComponent<CanvasGroup>() is not { Running: true } group) continue;
            if (group.Alpha <= 0 || (fromPointers && !group.BlocksRaycasts)) return true;
        }

        return false;
    }

    private static int LevelOf(Canvas canvas) => canvas.Root.Mode switch { CanvasMode.World => 0, CanvasMode.Viewport => 1, _ => 2 };

    /// <summary>Adapts all canvases to the size of the window and of the players' views.</summary>
    public static void Fit()
    {
        for (var i = 0; i < all.Count; i++) all[i].Fit();
    }

    public static Graphic? HitTest(Vector2 point)
    {
        var canvases = Ordered;
        for (var i = canvases.Count - 1; i >= 0 && LevelOf(canvases[i]) > 0; i--)
        {
            if (!canvases[i].PixelRect.Contains(point) || IsHidden(canvases[i].Transform.Parent, fromPointers: true)) continue;
            if (canvases[i].Paints.HitTest(point) is { } found) return found;
        }

        return null;
    }

    /// <summary>Whether a texture shows something new. Textures don't report this; all other changes raise the version at once.</summary>
    public static bool HaveChanged()
    {
        var changed = false;
        for (var i = 0; i < all.Count; i++) changed |= all[i].Paints.HasNewPictures();
        return changed;
    }

    public static void Paint(Painter painter)
    {
        var height = Screen.Height;
        var flat = new Matrix4x4(1, 0, 0, 0, 0, -1, 0, 0, 0, 0, 1, 0, 0, height, 0, 1);
        var canvases = Ordered;
        for (var i = 0; i < canvases.Count; i++)
        {
            if (IsHidden(canvases[i].Transform.Parent, fromPointers: false)) continue;
            var root = canvases[i].Root;
            var area = root.PixelRect;
            painter.Canvas.Save();
            painter.Canvas.ResetMatrix();
            if (root.Mode != CanvasMode.Screen)
                painter.Canvas.ClipRect(new SkiaSharp.SKRect(area.XMin, height - area.YMax, area.XMax, height - area.YMin));
            if (root.Mode != CanvasMode.World) canvases[i].Paints.Paint(painter, flat);
            else if ((root.Camera ?? Camera.Main) is { IsAlive: true } camera)
                canvases[i].Paints.Paint(painter, Through(camera, area) * flat);
            painter.Canvas.Restore();
        }

        painter.Pictures.Tidy();
    }

    /// <summary>The matrix from positions in the world to the pixels where a camera shows them.</summary>
    private static Matrix4x4 Through(Camera camera, Maths.Rect area) => camera.View * camera.Projection
        * Matrix4x4.CreateScale(area.width / 2, area.height / 2, 1) * Matrix4x4.CreateTranslation(area.Center.x, area.Center.y, 0);
}
