using System.Numerics;
using Rollendra.Engine.Scene;
using SkiaSharp;
using Vector2 = Rollendra.Engine.Maths.Vector2;

namespace Rollendra.Engine.Ui;

/// <summary>The painting steps of one canvas, in order. They are kept, so that the hierarchy isn't searched in every frame.</summary>
internal sealed partial class PaintList(Canvas canvas) : IDisposable
{
    internal enum Kind { Graphic, Group, Mask, Sticker, End }

    /// <summary>Groups, masks and stickers are scopes: the steps of their content follow them, up to an end step.</summary>
    /// <param name="Scope">The index of the step that begins the scope around this step, or <see cref="NoScope"/>.</param>
    /// <param name="End">For scopes: the index of their end step.</param>
    internal record struct Step(Kind Kind, Component? Item, int Scope, int End = 0);

    private const int NoScope = -1;

    // Cost of painting an element, and each of its pixels. The unit is the cost of copying one pixel of a cached picture. Measured
    // without a graphics card.
    private const float CostOfElement = 4000;
    private const float CostOfPixel = 0.4f;

    private readonly List<Step> steps = [];

    /// <summary>
    /// Raised graphics (see <see cref="Graphic.IsRaised"/>) that still need a step. They are painted on top of their parent's siblings, so
    /// the steps of the siblings must be added first. Only used while the steps are collected.
    /// </summary>
    private readonly List<Graphic> raised = [];
    private readonly List<Image> images = [];
    private readonly PaintPlan plan = new();
    private bool isOutdated = true;
    private int plannedVersion = -1;
    private Matrix4x4 plannedView;

    /// <summary>Number of times that the canvas was painted.</summary>
    private long frame = 1;

    /// <summary>Increases whenever the look of the canvas changes.</summary>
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
        Collect(canvas.SceneObject, NoScope);
        foreach (var step in steps)
            if (step.Item is Image image) images.Add(image);
    }

    /// <summary>Adds the steps that paint an object and its children.</summary>
    private void Collect(SceneObject item, int outerScope)
    {
        if (!item.ActiveInHierarchy) return;

        // Another canvas is painted separately if it has an order of its own, and not at all if it's disabled.
        if (item != canvas.SceneObject && item.GetComponent<Canvas>() is { } other && (!other.Running || other.IsPaintedSeparately)) return;

        var scope = outerScope;
        var mask = item.GetComponent<Mask>();
        if (item.GetComponent<Sticker>() is { Running: true } sticker) scope = BeginScope(Kind.Sticker, sticker, scope);
        if (item.GetComponent<CanvasGroup>() is { Running: true } group) scope = BeginScope(Kind.Group, group, scope);
        if (mask is not { Running: true, ShowGraphic: false }) AddGraphics(item, scope);
        if (mask is { Running: true }) scope = BeginScope(Kind.Mask, mask, scope);

        var raisedBefore = raised.Count;
        for (var i = 0; i < item.Transform.ChildCount; i++) Collect(item.Transform.GetChild(i).SceneObject, scope);

        // Raised graphics of the children are painted after this object's siblings, so they are postponed. But if this object is a mask,
        // group, sticker or the canvas, they belong to its content and are added now.
        var isScope = scope != outerScope || item == canvas.SceneObject;
        AddRaised(raisedBefore, scope, postponedParent: isScope ? null : item.Transform);
        while (scope != outerScope) scope = EndScope(scope);
    }

    /// <summary>Returns the index of the new scope.</summary>
    private int BeginScope(Kind kind, Component component, int outerScope)
    {
        steps.Add(new Step(kind, component, outerScope));
        return steps.Count - 1;
    }

    /// <summary>Returns the index of the scope around this one.</summary>
    private int EndScope(int scope)
    {
        steps[scope] = steps[scope] with { End = steps.Count };
        var outerScope = steps[scope].Scope;
        steps.Add(new Step(Kind.End, null, outerScope));
        return outerScope;
    }

    private void AddGraphics(SceneObject item, int scope)
    {
        for (var i = 0; i < item.Components.Count; i++)
        {
            if (item.Components[i] is not Graphic { Running: true } graphic) continue;
            if (graphic.IsRaised) raised.Add(graphic);
            else steps.Add(new Step(Kind.Graphic, graphic, scope));
        }
    }

    /// <summary>Moves graphics from <see cref="raised"/> to the steps, beginning with the index <c>first</c>.</summary>
    /// <param name="postponedParent">Children of this object aren't moved yet, because the steps of its siblings must come first.</param>
    private void AddRaised(int first, int scope, Transform? postponedParent)
    {
        var i = first;
        while (i < raised.Count)
        {
            var isPostponed = postponedParent is not null && raised[i].Transform.Parent == postponedParent;
            if (isPostponed)
            {
                i++;
                continue;
            }

            steps.Add(new Step(Kind.Graphic, raised[i], scope));
            raised.RemoveAt(i);
        }
    }

    /// <summary>Paints everything. Parts that haven't changed for a while are cached as pictures.</summary>
    /// <param name="view">The matrix from the world to the picture, in which y points down.</param>
    public void Paint(Painter painter, in Matrix4x4 view)
    {
        UpdateSteps();
        if (painter.IsSingleFrame)
        {
            PaintSteps(painter, view, 0, steps.Count, cache: null);
            return;
        }

        frame++;
        newStickerPictures = 0;

        // Find out which parts of the canvas can be cached. That only changes when an element changes, or has been the same for a while.
        var texturesChanged = DetectTextureChanges();
        if (texturesChanged || Version != plannedVersion || view != plannedView)
        {
            plannedVersion = Version;
            plannedView = view;
            foreach (var step in steps) TrackChanges(step, view);
            plan.Update(steps, frame);
        }
        else if (plan.IsDue(frame))
        {
            plan.Update(steps, frame);
        }

        PaintSteps(painter, view, 0, steps.Count, plan);
    }

    /// <summary>
    /// Marks images as changed if their texture has changed since the last call, and returns whether there were any. Textures raise no
    /// event when they change, so they have to be polled in every frame.
    /// </summary>
    public bool DetectTextureChanges()
    {
        var changed = false;
        for (var i = 0; i < images.Count; i++) changed |= images[i].DetectTextureChange();
        return changed;
    }

    private void TrackChanges(Step step, in Matrix4x4 view)
    {
        if (step.Item is not IPainted painted) return;
        var rect = (RectTransform)step.Item.Transform;
        painted.Trace.Update(MatrixOf(rect, view), rect.Size, frame);
    }

    /// <summary>Paints the steps from <c>first</c> to <c>end</c>.</summary>
    /// <param name="cache">Decides which steps are shown as cached pictures. If null, all steps are painted.</param>
    private void PaintSteps(Painter painter, in Matrix4x4 view, int first, int end, PaintPlan? cache)
    {
        var target = painter.Canvas;
        var stateBefore = target.Save();
        var next = first;
        while (next < end)
        {
            if (cache?.FindCached(next, frame) is { } part && TryPaintCached(painter, part, view)) next = part.End;
            else next = PaintStep(painter, view, next, useStickerCache: cache is not null);
        }

        target.RestoreToCount(stateBefore);
    }

    /// <summary>
    /// Paints one step, and returns the index of the next one. Groups, masks and stickers save the canvas's state, and their end step
    /// restores it. Hidden groups and cached stickers are skipped, including their end step.
    /// </summary>
    private int PaintStep(Painter painter, in Matrix4x4 view, int index, bool useStickerCache)
    {
        var step = steps[index];
        switch (step.Kind)
        {
            case Kind.Graphic:
                PaintGraphic(painter, (Graphic)step.Item!, view);
                break;
            case Kind.Group:
                var alpha = Math.Clamp(((CanvasGroup)step.Item!).Alpha, 0, 1);
                if (alpha <= 0) return step.End + 1;
                BeginGroup(painter, step, index, alpha, view);
                break;
            case Kind.Mask:
                painter.Canvas.Save();
                Clip(painter, (Mask)step.Item!, view);
                break;
            case Kind.Sticker:
                if (useStickerCache && TryPaintSticker(painter, index, view)) return step.End + 1;
                painter.Canvas.Save();
                break;
            case Kind.End:
                painter.Canvas.Restore();

                // BeginGroup() sets the opacity if a translucent group has a single element.
                painter.Alpha = 1;
                break;
        }

        return index + 1;
    }

    /// <summary>Shows the cached picture of a part, and creates it first if necessary. False if painting the part is cheaper.</summary>
    private bool TryPaintCached(Painter painter, PaintPlan.Part part, in Matrix4x4 view)
    {
        var target = painter.Canvas;
        var paintingCost = 0f;
        var bounds = SKRectI.Ceiling(Measure(part.First, part.End, view, ref paintingCost), true);
        var visibleArea = SKRectI.Intersect(bounds, target.DeviceClipBounds);
        if (visibleArea.Width <= 0 || visibleArea.Height <= 0) return true;
        var copyingCost = (float)visibleArea.Width * visibleArea.Height;
        if (paintingCost < copyingCost) return false;

        if (part.Picture == null || !part.Area.Contains(visibleArea))
        {
            part.Picture?.Dispose();
            part.Picture = MakePicture(painter, part.First, part.End, visibleArea, view);
            part.Area = visibleArea;
        }

        painter.CachedPictureCount++;
        target.ResetMatrix();
        target.DrawImage(part.Picture, part.Area.Left, part.Area.Top, SKSamplingOptions.Default, painter.Tint(Maths.Color.White, null));
        return true;
    }

    /// <summary>Paints the steps from <c>first</c> to <c>end</c> into a new picture.</summary>
    /// <param name="area">The part of the canvas that the picture shows, in pixels.</param>
    private SKImage MakePicture(Painter painter, int first, int end, SKRectI area, in Matrix4x4 view)
    {
        var canvasBefore = painter.Canvas;
        using var picture = painter.NewSurface(area.Width, area.Height);
        picture.Canvas.Clear(SKColors.Transparent);
        painter.Canvas = picture.Canvas;
        PaintSteps(painter, view * Matrix4x4.CreateTranslation(-area.Left, -area.Top, 0), first, end, cache: null);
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

        // The determinant is the factor by which the matrix scales areas, and its root the factor for lengths. Persp2 is the perspective
        // divisor at the rectangle's corner, which is precise enough for all of it.
        var areaScale = MathF.Abs(matrix.ScaleX * matrix.ScaleY - matrix.SkewX * matrix.SkewY);
        painter.Scale = MathF.Sqrt(areaScale) / matrix.Persp2;

        // Behind the camera, the scale is negative, infinite or NaN.
        var isInFront = painter.Scale > 0 && float.IsFinite(painter.Scale);
        if (!isInFront) return;
        try
        {
            graphic.Paint(painter, size);
        }
        catch (Exception error)
        {
            App.EngineLog.Exception(error, graphic);
        }
    }

    /// <summary>Fades a group as one layer, so that its elements don't shine through each other.</summary>
    private void BeginGroup(Painter painter, Step step, int index, float alpha, in Matrix4x4 view)
    {
        var elementCount = step.End - index - 1;
        if (alpha >= 1)
        {
            painter.Canvas.Save();
        }
        else if (elementCount == 1)
        {
            // A single element needs no layer.
            painter.Canvas.Save();
            painter.Alpha = alpha;
        }
        else
        {
            // The bounds are already in pixels, so no matrix may be applied to them.
            painter.Canvas.ResetMatrix();
            painter.Canvas.SaveLayer(BoundsOf(index + 1, step.End, view), painter.Fill(new Maths.Color(0, 0, 0, alpha)));
        }
    }

    /// <summary>Returns the area that the steps from <c>first</c> to <c>end</c> paint on, in pixels.</summary>
    private SKRect BoundsOf(int first, int end, in Matrix4x4 view)
    {
        var cost = 0f;
        return Measure(first, end, view, ref cost);
    }

    /// <summary>Returns the area that the steps from <c>first</c> to <c>end</c> paint on, in pixels.</summary>
    /// <param name="cost">The cost of painting them is added to this. For the unit, see <see cref="CostOfElement"/>.</param>
    private SKRect Measure(int first, int end, in Matrix4x4 view, ref float cost)
    {
        var bounds = SKRect.Empty;
        var next = first;
        while (next < end)
        {
            // The steps inside a mask are measured together with it, so the loop skips them. If the mask has no area, they are invisible.
            var index = next;
            var step = steps[index];
            var isMask = step.Kind == Kind.Mask;
            next = isMask ? step.End + 1 : index + 1;

            if (step.Item is not { } item || step.Kind is Kind.Group or Kind.Sticker) continue;
            var rect = (RectTransform)item.Transform;
            var localArea = item is Graphic graphic ? graphic.PaintedArea(rect.Size) : new SKRect(0, 0, rect.Size.x, rect.Size.y);
            if (localArea.IsEmpty) continue;

            // Smooth edges can reach into the next pixel.
            var area = MatrixOf(rect, view).MapRect(localArea);
            area.Inflate(1, 1);

            // Letters cover only a small part of a label's area, so their pixels don't count.
            var pixelCost = item is Label ? 0 : CostOfPixel * area.Width * area.Height;
            cost += CostOfElement + pixelCost;
            if (isMask) area = SKRect.Intersect(area, Measure(index + 1, step.End, view, ref cost));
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

    /// <summary>
    /// Returns the matrix that transforms positions in a rectangle to pixels. In both spaces, the origin is the upper left corner, and y
    /// points down.
    /// </summary>
    private static SKMatrix MatrixOf(RectTransform transform, in Matrix4x4 view)
    {
        // Skia's matrix has only three rows and columns, because it lacks z. Its second column is negated, because y points up in the
        // transform's local space. Its third column is the translation, which starts at the upper left corner instead of the pivot.
        var m = transform.ToWorld * view;
        var (left, top) = (transform.Rect.XMin, transform.Rect.YMax);
        return new SKMatrix(
            m.M11, -m.M21, left * m.M11 + top * m.M21 + m.M41,
            m.M12, -m.M22, left * m.M12 + top * m.M22 + m.M42,
            m.M14, -m.M24, left * m.M14 + top * m.M24 + m.M44);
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

    /// <summary>Whether the group, mask or sticker and all scopes around it let a pointer reach their content at this point.</summary>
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
