using System.Numerics;
using Rollendra.Engine.Scene;
using SkiaSharp;
using Vector2 = Rollendra.Engine.Maths.Vector2;

namespace Rollendra.Engine.Ui;

/// <summary>All that is painted on one canvas, in order, so that a frame need not search the hierarchy.</summary>
internal sealed partial class PaintList(Canvas canvas) : IDisposable
{
    internal enum Kind { Graphic, Group, Mask, Sticker, End }

    /// <param name="Scope">The index of the step that begins the group, mask or sticker around this one, or -1.</param>
    /// <param name="End">For groups, masks and stickers: the index of the step that ends them.</param>
    internal record struct Step(Kind Kind, Component? Item, int Scope, int End);

    // What painting costs, in pixels that could be copied in the same time. Measured without a graphics card.
    private const float WorkForElement = 4000;
    private const float WorkForPixel = 0.4f;

    private readonly List<Step> steps = [];
    private readonly List<Graphic> raised = [];
    private readonly List<Image> pictures = [];
    private readonly PaintPlan plan = new();
    private bool reordered = true;
    private int seenVersion = -1;
    private Matrix4x4 seenView;
    private long frame = 1;

    /// <summary>Grows whenever something on the canvas looks different.</summary>
    public int Version { get; private set; }

    public void MarkChanged() => Version++;

    public void MarkReordered()
    {
        reordered = true;
        Version++;
    }

    private void Refresh()
    {
        if (!reordered) return;
        reordered = false;
        steps.Clear();
        pictures.Clear();
        Collect(canvas.SceneObject, -1);
        foreach (var step in steps)
            if (step.Item is Image image) pictures.Add(image);
    }

    private void Collect(SceneObject item, int scope)
    {
        if (!item.ActiveInHierarchy) return;
        if (item != canvas.SceneObject && item.GetComponent<Canvas>() is { } other && (!other.Running || other.StandsAlone)) return;

        var begun = 0;
        var mask = item.GetComponent<Mask>();
        if (item.GetComponent<Sticker>() is { Running: true } sticker) Begin(Kind.Sticker, sticker, ref scope, ref begun);
        if (item.GetComponent<CanvasGroup>() is { Running: true } group) Begin(Kind.Group, group, ref scope, ref begun);
        if (mask is not { Running: true, ShowGraphic: false }) AddGraphics(item, scope);
        if (mask is { Running: true }) Begin(Kind.Mask, mask, ref scope, ref begun);

        var raisedBefore = raised.Count;
        for (var i = 0; i < item.Transform.ChildCount; i++) Collect(item.Transform.GetChild(i).SceneObject, scope);
        AddRaised(raisedBefore, scope, besideParent: begun > 0 || item == canvas.SceneObject ? null : item.Transform);
        for (; begun > 0; begun--)
        {
            steps[scope] = steps[scope] with { End = steps.Count };
            scope = steps[scope].Scope;
            steps.Add(new Step(Kind.End, null, scope, 0));
        }
    }

    private void Begin(Kind kind, Component component, ref int scope, ref int begun)
    {
        steps.Add(new Step(kind, component, scope, 0));
        scope = steps.Count - 1;
        begun++;
    }

    private void AddGraphics(SceneObject item, int scope)
    {
        for (var i = 0; i < item.Components.Count; i++)
        {
            if (item.Components[i] is not Graphic { Running: true } graphic) continue;
            if (graphic.IsRaised) raised.Add(graphic);
            else steps.Add(new Step(Kind.Graphic, graphic, scope, 0));
        }
    }

    /// <param name="besideParent">The graphics directly in this object aren't added yet, as they come after its neighbours.</param>
    private void AddRaised(int first, int scope, Transform? besideParent)
    {
        for (var i = first; i < raised.Count;)
        {
            if (besideParent is not null && raised[i].Transform.Parent == besideParent)
            {
                i++;
                continue;
            }

            steps.Add(new Step(Kind.Graphic, raised[i], scope, 0));
            raised.RemoveAt(i);
        }
    }

    /// <param name="view">The matrix from the world to the picture, in which y points down.</param>
    public void Paint(Painter painter, in Matrix4x4 view)
    {
        Refresh();
        if (painter.Once)
        {
            PaintSteps(painter, view, 0, steps.Count, null);
            return;
        }

        frame++;
        newStickers = 0;
        if (HasNewPictures() || Version != seenVersion || view != seenView)
        {
            seenVersion = Version;
            seenView = view;
            foreach (var step in steps) Follow(step, view);
            plan.Make(steps, frame);
        }
        else if (plan.IsDue(frame))
        {
            plan.Make(steps, frame);
        }

        PaintSteps(painter, view, 0, steps.Count, plan);
    }

    /// <summary>Whether a texture has changed. Textures raise no event, so this has to be asked in every frame.</summary>
    public bool HasNewPictures()
    {
        var changed = false;
        for (var i = 0; i < pictures.Count; i++) changed |= pictures[i].FollowTexture();
        return changed;
    }

    private void Follow(Step step, in Matrix4x4 view)
    {
        if (step.Item is not IPainted painted) return;
        var rect = (RectTransform)step.Item.Transform;
        painted.Trace.Follow(MatrixOf(rect, view), rect.Size, frame);
    }

    private void PaintSteps(Painter painter, in Matrix4x4 view, int first, int end, PaintPlan? kept)
    {
        var surface = painter.Canvas;
        var depth = surface.Save();
        for (var i = first; i < end; i++)
        {
            if (kept?.At(i, frame) is { } part && PaintKept(painter, part, view))
            {
                i = part.End - 1;
                continue;
            }

            var step = steps[i];
            switch (step.Kind)
            {
                case Kind.Graphic:
                    PaintGraphic(painter, (Graphic)step.Item!, view);
                    break;
                case Kind.Group:
                    var alpha = Math.Clamp(((CanvasGroup)step.Item!).Alpha, 0, 1);
                    if (alpha <= 0) i = step.End;
                    else BeginGroup(painter, step, i, alpha, view);
                    break;
                case Kind.Mask:
                    surface.Save();
                    Clip(painter, (Mask)step.Item!, view);
                    break;
                case Kind.Sticker:
                    if (kept is not null && PaintSticker(painter, i, view)) i = step.End;
                    else surface.Save();
                    break;
                default:
                    surface.Restore();
                    painter.Alpha = 1;
                    break;
            }
        }

        surface.RestoreToCount(depth);
    }

    /// <summary>Shows the cached picture of a part, and makes it first if necessary. False if painting the part is cheaper.</summary>
    private bool PaintKept(Painter painter, PaintPlan.Part part, in Matrix4x4 view)
    {
        var surface = painter.Canvas;
        var work = 0f;
        var bounds = SKRectI.Ceiling(BoundsOf(part.First, part.End, view, ref work), true);
        var area = SKRectI.Intersect(bounds, surface.DeviceClipBounds);
        if (area.Width <= 0 || area.Height <= 0) return true;
        if (work < (float)area.Width * area.Height) return false;

        if (part.Picture == null || !part.Area.Contains(area))
        {
            part.Picture?.Dispose();
            part.Picture = PictureOf(painter, part.First, part.End, area, view);
            part.Area = area;
        }

        painter.KeptPictures++;
        surface.ResetMatrix();
        surface.DrawImage(part.Picture, part.Area.Left, part.Area.Top, SKSamplingOptions.Default, painter.Tint(Maths.Color.White, null));
        return true;
    }

    private SKImage PictureOf(Painter painter, int first, int end, SKRectI area, in Matrix4x4 view)
    {
        var surface = painter.Canvas;
        using var aside = painter.NewSurface(area.Width, area.Height);
        aside.Canvas.Clear(SKColors.Transparent);
        painter.Canvas = aside.Canvas;
        PaintSteps(painter, view * Matrix4x4.CreateTranslation(-area.Left, -area.Top, 0), first, end, null);
        painter.Canvas = surface;
        return aside.Snapshot();
    }

    private static void PaintGraphic(Painter painter, Graphic graphic, in Matrix4x4 view)
    {
        var rect = graphic.Rect;
        var matrix = MatrixOf(rect, view);
        painter.Canvas.SetMatrix(matrix);
        var size = rect.Size;
        var area = graphic.PaintedArea(size);
        if (area.IsEmpty || painter.Canvas.QuickReject(area)) return;

        // In perspective, the scale at the rectangle's corner is used for all of it. Behind the camera there is no valid scale.
        painter.Scale = MathF.Sqrt(MathF.Abs(matrix.ScaleX * matrix.ScaleY - matrix.SkewX * matrix.SkewY)) / matrix.Persp2;
        if (!(painter.Scale > 0) || !float.IsFinite(painter.Scale)) return;
        try
        {
            graphic.Paint(painter, size);
        }
        catch (Exception error)
        {
            App.EngineLog.Exception(error, graphic);
        }
    }

    /// <summary>Fades a group as one picture, so that its elements don't shine through each other.</summary>
    private void BeginGroup(Painter painter, Step step, int index, float alpha, in Matrix4x4 view)
    {
        if (alpha >= 1)
        {
            painter.Canvas.Save();
        }
        else if (step.End == index + 2)
        {
            painter.Canvas.Save();
            painter.Alpha = alpha;
        }
        else
        {
            var work = 0f;
            painter.Canvas.ResetMatrix();
            painter.Canvas.SaveLayer(BoundsOf(index + 1, step.End, view, ref work), painter.Fill(new Maths.Color(0, 0, 0, alpha)));
        }
    }

    /// <summary>The area that some steps paint on, in pixels.</summary>
    /// <param name="work">Raised by what it costs to paint them, in pixels that could be copied in the same time.</param>
    private SKRect BoundsOf(int first, int end, in Matrix4x4 view, ref float work)
    {
        var bounds = SKRect.Empty;
        for (var i = first; i < end; i++)
        {
            if (steps[i].Item is not { } item || steps[i].Kind is Kind.Group or Kind.Sticker) continue;
            var rect = (RectTransform)item.Transform;
            var painted = item is Graphic graphic ? graphic.PaintedArea(rect.Size) : new SKRect(0, 0, rect.Size.x, rect.Size.y);
            if (painted.IsEmpty)
            {
                if (steps[i].Kind == Kind.Mask) i = steps[i].End;
                continue;
            }

            var part = MatrixOf(rect, view).MapRect(painted);
            part.Inflate(1, 1);
            work += WorkForElement + (item is Label ? 0 : WorkForPixel * part.Width * part.Height);
            if (steps[i].Kind == Kind.Mask)
            {
                part = SKRect.Intersect(part, BoundsOf(i + 1, steps[i].End, view, ref work));
                i = steps[i].End;
            }

            bounds = bounds.IsEmpty ? part : part.IsEmpty ? bounds : SKRect.Union(bounds, part);
        }

        return bounds;
    }

    private static void Clip(Painter painter, Mask mask, in Matrix4x4 view)
    {
        var rect = (RectTransform)mask.Transform;
        painter.Canvas.SetMatrix(MatrixOf(rect, view));
        var area = new SKRect(0, 0, rect.Size.x, rect.Size.y);
        if (mask.Radius > 0) painter.Canvas.ClipRoundRect(painter.Round(area, mask.Radius), SKClipOperation.Intersect, true);
        else painter.Canvas.ClipRect(area, SKClipOperation.Intersect, true);
    }

    /// <summary>The matrix to the picture from the rectangle's own space: from its upper left corner, with y pointing down.</summary>
    private static SKMatrix MatrixOf(RectTransform transform, in Matrix4x4 view)
    {
        var m = transform.ToWorld * view;
        var (x, y) = (transform.Rect.XMin, transform.Rect.YMax);
        return new SKMatrix(
            m.M11, -m.M21, x * m.M11 + y * m.M21 + m.M41,
            m.M12, -m.M22, x * m.M12 + y * m.M22 + m.M42,
            m.M14, -m.M24, x * m.M14 + y * m.M24 + m.M44);
    }

    public void Dispose() => plan.Dispose();

    /// <summary>The topmost graphic that a pointer hits at this point of the world, or null.</summary>
    public Graphic? HitTest(Vector2 point)
    {
        Refresh();
        for (var i = steps.Count - 1; i >= 0; i--)
        {
            if (steps[i] is not { Kind: Kind.Graphic, Item: Graphic { RaycastTarget: true } graphic } step) continue;
            if (Contains(graphic.Rect, point) && ReachedThrough(step.Scope, point)) return graphic;
        }

        return null;
    }

    private bool ReachedThrough(int scope, Vector2 point)
    {
        for (; scope >= 0; scope = steps[scope].Scope)
        {
            switch (steps[scope].Item)
            {
                case CanvasGroup group when !group.BlocksRaycasts || group.Alpha <= 0:
                case Mask mask when !Contains((RectTransform)mask.Transform, point):
                    return false;
            }
        }

        return true;
    }

    /// <summary>A rectangle that is scaled to 0 contains no point.</summary>
    internal static bool Contains(RectTransform rect, Vector2 point) =>
        Matrix4x4.Invert(rect.ToWorld, out var toLocal)
        && System.Numerics.Vector3.Transform(new(point.x, point.y, rect.Position.z), toLocal) is var local
        && rect.Rect.Contains(new Vector2(local.X, local.Y));
}
