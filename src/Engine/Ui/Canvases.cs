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
    private static bool isOrderOutdated;

    /// <summary>Increases whenever the look of any canvas changes.</summary>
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
    public static void MarkChanged(Transform element)
    {
        Version++;
        for (var current = element; current is not null; current = current.Parent)
            if (current is RectTransform { Canvas: { } canvas }) canvas.Paints.MarkChanged();
    }

    /// <summary>To be called when something has appeared, disappeared or changed its place in the order.</summary>
    public static void MarkReordered(Transform element)
    {
        isOrderOutdated = true;
        Version++;
        for (var current = element; current is not null; current = current.Parent)
            if (current is RectTransform { Canvas: { } canvas }) canvas.Paints.MarkReordered();
    }

    /// <summary>
    /// The canvases that are painted separately, from back to front: first those in the world, then those of single viewports, then those
    /// of the whole window. A nested canvas follows right after its root.
    /// </summary>
    public static List<Canvas> Ordered
    {
        get
        {
            if (!isOrderOutdated) return ordered;
            isOrderOutdated = false;
            ordered.Clear();
            foreach (var canvas in all)
            {
                if (!canvas.IsPaintedSeparately) continue;
                var index = ordered.Count;
                while (index > 0 && IsAbove(ordered[index - 1], canvas)) index--;
                ordered.Insert(index, canvas);
            }

            return ordered;
        }
    }

    public static IReadOnlyList<Canvas> All => all;

    /// <summary>Whether a canvas is painted over another one.</summary>
    public static bool IsAbove(Canvas canvas, Canvas other) => RankOf(canvas).CompareTo(RankOf(other)) > 0;

    /// <summary>Ranks are compared value by value: a later one only counts if all before it are equal.</summary>
    private static (int Mode, int RootOrder, int RootIndex, bool IsNested, int Order) RankOf(Canvas canvas)
    {
        var root = canvas.Root;
        var mode = root.Mode switch { CanvasMode.World => 0, CanvasMode.Viewport => 1, _ => 2 };
        return (mode, root.SortingOrder, all.IndexOf(root), !ReferenceEquals(root, canvas), canvas.SortingOrder);
    }

    /// <summary>Whether the element lies on a disabled canvas, or in a group that is faded out.</summary>
    /// <param name="fromPointers">Whether a group that lets pointers through counts too.</param>
    public static bool IsHidden(Transform? element, bool fromPointers)
    {
        for (var current = element; current is not null; current = current.Parent)
        {
            if (current is RectTransform { Canvas.Running: false }) return true;
            if (current.GetComponent<CanvasGroup>() is not { Running: true } group) continue;
            if (group.Alpha <= 0 || (fromPointers && !group.BlocksRaycasts)) return true;
        }

        return false;
    }

    /// <summary>Adapts all canvases to the size of the window and of the players' views.</summary>
    public static void Fit()
    {
        for (var i = 0; i < all.Count; i++) all[i].Fit();
    }

    /// <summary>The topmost graphic that a pointer hits at this point of the window, or null.</summary>
    public static Graphic? HitTest(Vector2 point)
    {
        var canvases = Ordered;
        for (var i = canvases.Count - 1; i >= 0; i--)
        {
            var canvas = canvases[i];

            // World canvases get no pointer events. They come first in the list, which is searched backwards, so only they are left.
            if (canvas.Root.Mode == CanvasMode.World) break;
            if (!canvas.PixelRect.Contains(point) || IsHidden(canvas.Transform.Parent, fromPointers: true)) continue;
            if (canvas.Paints.HitTest(point) is { } hit) return hit;
        }

        return null;
    }

    /// <summary>
    /// Marks images as changed if their texture has changed since the last call, and returns whether there were any. Textures raise no
    /// event when they change, so they have to be polled.
    /// </summary>
    public static bool DetectTextureChanges()
    {
        var changed = false;
        for (var i = 0; i < all.Count; i++) changed |= all[i].Paints.DetectTextureChanges();
        return changed;
    }

    /// <summary>Paints all visible canvases, the lowest first.</summary>
    public static void Paint(Painter painter)
    {
        // In the window, y points up; in the picture that is painted, it points down.
        var height = Screen.Height;
        var windowToPicture = new Matrix4x4(1, 0, 0, 0, 0, -1, 0, 0, 0, 0, 1, 0, 0, height, 0, 1);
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
            if (root.Mode != CanvasMode.World) canvases[i].Paints.Paint(painter, windowToPicture);
            else if ((root.Camera ?? Camera.Main) is { IsAlive: true } camera)
                canvases[i].Paints.Paint(painter, WorldToWindow(camera, area) * windowToPicture);
            painter.Canvas.Restore();
        }

        painter.Pictures.FreeUnused();
    }

    /// <summary>The matrix from positions in the world to the pixels where a camera shows them.</summary>
    /// <param name="viewport">The camera's part of the window, in pixels.</param>
    private static Matrix4x4 WorldToWindow(Camera camera, Maths.Rect viewport) => camera.View * camera.Projection
        * Matrix4x4.CreateScale(viewport.width / 2, viewport.height / 2, 1)
        * Matrix4x4.CreateTranslation(viewport.Center.x, viewport.Center.y, 0);
}
