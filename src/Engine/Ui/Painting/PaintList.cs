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
    private const float CostOfElement = 4000;
    private const float CostOfPixel = 0.4f;

    private readonly List<Step> steps = [];

    /// <summary>Only used while steps are collected: graphics that are raised, and whose place in the order hasn't come yet.</summary>
    private readonly List<Graphic> raised = [];
    private readonly List<Image> images = [];
    private readonly PaintPlan plan = new();
    private bool isOutdated = true;
    private int plannedVersion = -1;
    private Matrix4x4 plannedView;

    /// <summary>Counts how often the canvas was painted.</summary>
    private long frame = 1;

    /// <summary>Grows whenever something on the canvas looks different.</summary>
    public int Version { get; private set; }

    public void MarkChanged() => Version++;

    public void MarkReordered()
    {
        isOutdated = true;
        Version++;
    }

    /// <summary>Collects the steps again if they are outdated.</summary>
    private void UpdateSteps()
    {
        if (!isOutdated) return;
        isOutdated = false;
        steps.Clear();
        images.Clear();
        Collect(canvas.SceneObject, -1);
        foreach (var step in steps)
            if (step.Item is Image image) images.Add(image);
    }

    /// <summary>Adds the steps that paint an object and all below it.</summary>
    private void Collect(SceneObject item, int outerScope)
    {
        if (!item.ActiveInHierarchy) return;

        // Another canvas is painted separately if it has an order of its own, and not at all if it's disabled.
        if (item != canvas.SceneObject && item.GetComponent<Canvas>() is { } other && (!other.Running || other.StandsAlone)) return;

        var scope = outerScope;
        var mask = item.GetComponent<Mask>();
        if (item.GetComponent<Sticker>() is { Running: true } sticker) scope = BeginScope(Kind.Sticker, sticker, scope);
        if (item.GetComponent<CanvasGroup>() is { Running: true } group) scope = BeginScope(Kind.Group, group, scope);
        if (mask is not { Running: true, ShowGraphic: false }) AddGraphics(item, scope);
        if (mask is { Running: true }) scope = BeginScope(Kind.Mask, mask, scope);

        var raisedBefore = raised.Count;
        for (var i = 0; i < item.Transform.ChildCount; i++) Collect(item.Transform.GetChild(i).SceneObject, scope);

        // Raised graphics don't leave their mask, group or canvas.
        var isClosed = scope != outerScope || item == canvas.SceneObject;
        AddRaised(raisedBefore, scope, postponedParent: isClosed ? null : item.Transform);
        while (scope != outerScope) scope = EndScope(scope);
    }

    /// <summary>Returns the index of the new scope.</summary>
    private int BeginScope(Kind kind, Component component, int outerScope)
    {
        steps.Add(new Step(kind, component, outerScope, 0));
        return steps.Count - 1;
    }

    /// <summary>Returns the index of the scope around this one.</summary>
    private int EndScope(int scope)
    {
        steps[scope] = steps[scope] with { End = steps.Count };
        var outerScope = steps[scope].Scope;
        steps.Add(new Step(Kind.End, null, outerScope, 0));
        return outerScope;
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

    /// <summary>Adds the steps of raised graphics, from an index on.</summary>
    /// <param name="postponedParent">The graphics directly below this object aren't added yet, as they come after its neighbours.</param>
    private void AddRaised(int first, int scope, Transform? postponedParent)
    {
        for (var i = first; i < raised.Count;)
        {
            if (postponedParent is not null && raised[i].Transform.Parent == postponedParent)
            {
                i++;
                continue;
            }

            steps.Add(new Step(Kind.Graphic, raised[i], scope, 0));
            raised.RemoveAt(i);
        }
    }

    /// <summary>Paints everything. Parts that haven't changed for a while are cached as pictures.</summary>
    /// <param name="view">The matrix from the world to the picture, in which y points down.</param>
    public void Paint(Painter painter, in Matrix4x4 view)
    {
        UpdateSteps();
        if (painter.Once)
        {
            PaintSteps(painter, view, 0, steps.Count, null);
            return;
        }

        frame++;
        newStickers = 0;
        var texturesChanged = FollowTextures();
        if (texturesChanged || Version != plannedVersion || view != plannedView)
        {
            plannedVersion = Version;
            plannedView = view;
            foreach (var step in steps) UpdateTrace(step, view);
            plan.Update(steps, frame);
        }
        else if (plan.IsDue(frame))
        {
            plan.Update(steps, frame);
        }

        PaintSteps(painter, view, 0, steps.Count, plan);
    }

    /// <summary>
    /// Marks images as changed if their textures have changed, and returns whether there were any. Textures raise no event, so this has to
    /// be called in every frame.
    /// </summary>
    public bool FollowTextures()
    {
        var changed = false;
        for (var i = 0; i < images.Count; i++) changed |= images[i].FollowTexture();
        return changed;
    }

    private void UpdateTrace(Step step, in Matrix4x4 view)
    {
        if (step.Item is not IPainted painted) return;
        var rect = (RectTransform)step.Item.Transform;
        painted.Trace.Update(MatrixOf(rect, view), rect.Size, frame);
    }

    /// <summary>Paints the steps from one index to another.</summary>
    /// <param name="cache">Which steps are shown as cached pictures. If null, all are painted.</param>
    private void PaintSteps(Painter painter, in Matrix4x4 view, int first, int end, PaintPlan? cache)
    {
        var surface = painter.Canvas;
        var stateBefore = surface.Save();
        for (var i = first; i < end; i++)
        {
            if (cache?.FindCached(i, frame) is { } part && PaintCached(painter, part, view))
            {
                i = part.End - 1;
                continue;
            }

            // A group, mask or sticker saves the canvas's state, and its last step restores it. If it's skipped, so is its last step.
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
                    if (cache is not null && PaintSticker(painter, i, view)) i = step.End;
                    else surface.Save();
                    break;
                case Kind.End:
                    surface.Restore();
                    painter.Alpha = 1;
                    break;
            }
        }

        surface.RestoreToCount(stateBefore);
    }

    /// <summary>Shows the cached picture of a part, and makes it first if necessary. False if painting the part is cheaper.</summary>
    private bool PaintCached(Painter painter, PaintPlan.Part part, in Matrix4x4 view)
    {
        var surface = painter.Canvas;
        var paintingCost = 0f;
        var bounds = SKRectI.Ceiling(Measure(part.First, part.End, view, ref paintingCost), true);
        var visibleArea = SKRectI.Intersect(bounds, surface.DeviceClipBounds);
        if (visibleArea.Width <= 0 || visibleArea.Height <= 0) return true;
        var copyingCost = (float)visibleArea.Width * visibleArea.Height;
        if (paintingCost < copyingCost) return false;

        if (part.Picture == null || !part.Area.Contains(visibleArea))
        {
            part.Picture?.Dispose();
            part.Picture = MakePicture(painter, part.First, part.End, visibleArea, view);
            part.Area = visibleArea;
        }

        painter.KeptPictures++;
        surface.ResetMatrix();
        surface.DrawImage(part.Picture, part.Area.Left, part.Area.Top, SKSamplingOptions.Default, painter.Tint(Maths.Color.White, null));
        return true;
    }

    /// <summary>Paints some steps into a picture of their own.</summary>
    private SKImage MakePicture(Painter painter, int first, int end, SKRectI area, in Matrix4x4 view)
    {
        var canvasBefore = painter.Canvas;
        using var picture = painter.NewSurface(area.Width, area.Height);
        picture.Canvas.Clear(SKColors.Transparent);
        painter.Canvas = picture.Canvas;
        PaintSteps(painter, view * Matrix4x4.CreateTranslation(-area.Left, -area.Top, 0), first, end, null);
        painter.Canvas = canvasBefore;
        return picture.Snapshot();
    }

    /// <summary>Paints one element, unless it lies outside the picture.</summary>
    private static void PaintGraphic(Painter painter, Graphic graphic, in Matrix4x4 view)
    {
        var rect = graphic.Rect;
        var matrix = MatrixOf(rect, view);
        painter.Canvas.SetMatrix(matrix);
        var size = rect.Size;
        var area = graphic.PaintedArea(size);
        if (area.IsEmpty || painter.Canvas.QuickReject(area)) return;

        // In perspective, the scale at the rectangle's corner is used for all of it. Behind the camera there is no valid scale.
        var pixelsPerSquareUnit = MathF.Abs(matrix.ScaleX * matrix.ScaleY - matrix.SkewX * matrix.SkewY);
        painter.Scale = MathF.Sqrt(pixelsPerSquareUnit) / matrix.Persp2;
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
        var hasOneElement = step.End == index + 2;
        if (alpha >= 1)
        {
            painter.Canvas.Save();
        }
        else if (hasOneElement)
        {
            painter.Canvas.Save();
            painter.Alpha = alpha;
        }
        else
        {
            painter.Canvas.ResetMatrix();
            painter.Canvas.SaveLayer(BoundsOf(index + 1, step.End, view), painter.Fill(new Maths.Color(0, 0, 0, alpha)));
        }
    }

    /// <summary>The area that some steps paint on, in pixels.</summary>
    private SKRect BoundsOf(int first, int end, in Matrix4x4 view)
    {
        var cost = 0f;
        return Measure(first, end, view, ref cost);
    }

    /// <summary>Returns the area that some steps paint on, in pixels.</summary>
    /// <param name="cost">Raised by what it costs to paint them, in pixels that could be copied in the same time.</param>
    private SKRect Measure(int first, int end, in Matrix4x4 view, ref float cost)
    {
        var bounds = SKRect.Empty;
        for (var i = first; i < end; i++)
        {
            if (steps[i].Item is not { } item || steps[i].Kind is Kind.Group or Kind.Sticker) continue;
            var rect = (RectTransform)item.Transform;
            var localArea = item is Graphic graphic ? graphic.PaintedArea(rect.Size) : new SKRect(0, 0, rect.Size.x, rect.Size.y);
            if (localArea.IsEmpty)
            {
                // Nothing below an empty mask is visible.
                if (steps[i].Kind == Kind.Mask) i = steps[i].End;
                continue;
            }

            // Smooth edges can reach into the next pixel.
            var area = MatrixOf(rect, view).MapRect(localArea);
            area.Inflate(1, 1);
            cost += CostOfElement + (item is Label ? 0 : CostOfPixel * area.Width * area.Height);
            if (steps[i].Kind == Kind.Mask)
            {
                area = SKRect.Intersect(area, Measure(i + 1, steps[i].End, view, ref cost));
                i = steps[i].End;
            }

            if (area.IsEmpty) continue;
            bounds = bounds.IsEmpty ? area : SKRect.Union(bounds, area);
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
        // The third row and column are left out: the rectangle is flat, and so is the picture.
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
        UpdateSteps();
        for (var i = steps.Count - 1; i >= 0; i--)
        {
            if (steps[i] is not { Kind: Kind.Graphic, Item: Graphic { RaycastTarget: true } graphic } step) continue;
            if (Contains(graphic.Rect, point) && IsReachable(step.Scope, point)) return graphic;
        }

        return null;
    }

    /// <summary>Whether a pointer at this point reaches what lies in a scope. The groups and masks around it can prevent that.</summary>
    private bool IsReachable(int innermostScope, Vector2 point)
    {
        for (var scope = innermostScope; scope >= 0; scope = steps[scope].Scope)
        {
            var isOutOfReach = steps[scope].Item switch
            {
                CanvasGroup group => !group.BlocksRaycasts || group.Alpha <= 0,
                Mask mask => !Contains((RectTransform)mask.Transform, point),
                _ => false,
            };
            if (isOutOfReach) return false;
        }

        return true;
    }

    internal static bool Contains(RectTransform rect, Vector2 point)
    {
        // A rectangle that is scaled to 0 has no inverse matrix, and contains no point.
        if (!Matrix4x4.Invert(rect.ToWorld, out var toLocal)) return false;
        var local = System.Numerics.Vector3.Transform(new(point.x, point.y, rect.Position.z), toLocal);
        return rect.Rect.Contains(new Vector2(local.X, local.Y));
    }
}
