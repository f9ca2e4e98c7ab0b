using Rollendra.Engine.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>Divides its rectangle between two panels that lie directly in it, with a splitter between them that can be dragged.</summary>
public sealed class DockSlider : Component
{
    /// <summary>The width of the visible line between the panels.</summary>
    private const float LineWidth = 4;

    /// <summary>The width in which the splitter can be grabbed, which is more than the line.</summary>
    private const float GrabWidth = 16;
    private const float GripLength = 48;
    private const float GripWidth = 6;

    /// <summary>Dragging can't make a panel smaller than this.</summary>
    private const float MinPanelSize = 80;

    /// <summary>Side by side with the first one left, or stacked with the first one below.</summary>
    public enum Direction { Horizontal, Vertical }

    public RectTransform? first;
    public RectTransform? second;
    public Direction direction;

    private readonly UiTheme theme = UiTheme.Current;

    /// <summary>Raised while the splitter is dragged.</summary>
    public event Action<float>? OnRatioChanged;

    /// <summary>The share of the first panel.</summary>
    public float ratio
    {
        get;
        set
        {
            field = value;
            if (Handle is not null) Arrange();
        }
    } = 0.5f;

    /// <summary>The splitter. Null until this component starts.</summary>
    public RectTransform? Handle { get; private set; }

    /// <summary>The index in a vector: 0 for x if the panels are side by side, 1 for y if they are stacked.</summary>
    private int Axis => (int)direction;

    /// <summary>How far the splitter covers the first panel: 0 if that is on the left and clipped, as it may have a scroll bar.</summary>
    private float OverlapOnFirst
    {
        get
        {
            var isClippedOnLeft = direction == Direction.Horizontal && first?.GetComponent<Mask>() is not null;
            return isClippedOnLeft ? 0 : (GrabWidth - LineWidth) / 2;
        }
    }

    /// <summary>Makes the splitter between the two sides. Its grab area is wider than the line that is seen.</summary>
    protected override void Start()
    {
        using var hold = Waking.HoldBack();
        var isHorizontal = direction == Direction.Horizontal;
        var overlapOnSecond = GrabWidth - LineWidth - OverlapOnFirst;
        var gripSize = isHorizontal ? new Vector2(GripWidth, GripLength) : new Vector2(GripLength, GripWidth);
        var grip = Box(theme.Disabled, Shape.Pill).At(Corner.Center, 0, 0, gripSize.x, gripSize.y);
        var line = Box(theme.Ground);
        if (isHorizontal) line.Fill(left: OverlapOnFirst, right: overlapOnSecond);
        else line.Fill(bottom: OverlapOnFirst, top: overlapOnSecond);
        Handle = this.Add(Box(Color.Clear).Named("Splitter").Holds(line.Holds(grip))).Rect;
        var splitter = Handle.SceneObject.AddComponent<Splitter>();
        splitter.Dock = this;
        splitter.Grip = grip;
        Arrange();
    }

    protected override void OnDestroy()
    {
        if (Handle is { IsAlive: true }) DestroyLater(Handle.Hidden().SceneObject);
    }

    private void Arrange()
    {
        // A stored ratio may be anything.
        var fraction = ratio is > 0 and < 1 ? ratio : 0.5f;
        Place(first, 0, fraction, 0, -LineWidth / 2);
        Place(second, fraction, 1, LineWidth / 2, 0);
        Place(Handle, fraction, fraction, -LineWidth / 2 - OverlapOnFirst, GrabWidth - LineWidth / 2 - OverlapOnFirst);
    }

    /// <summary>Places a panel between two fractions of this rectangle's length, each moved by an offset.</summary>
    private void Place(RectTransform? panel, float from, float to, float startOffset, float endOffset)
    {
        if (panel is not { IsAlive: true }) return;
        Vector2 Oriented(float along, float across) => Axis == 0 ? new Vector2(along, across) : new Vector2(across, along);
        panel.AnchorMin = Oriented(from, 0);
        panel.AnchorMax = Oriented(to, 1);
        panel.OffsetMin = Oriented(startOffset, 0);
        panel.OffsetMax = Oriented(endOffset, 0);
    }

    /// <summary>Moves the border between the two panels to the pointer. Both panels keep a smallest size.</summary>
    private void DragTo(Vector2 pointer)
    {
        var area = this.Rect().Rect;
        var smallestRatio = MathF.Min(0.5f, MinPanelSize / area.Size[Axis]);
        var pointerRatio = (this.Rect().InverseTransformPoint(pointer)[Axis] - area.Min[Axis]) / area.Size[Axis];
        var newRatio = Math.Clamp(pointerRatio, smallestRatio, 1 - smallestRatio);

        // May be NaN while this rectangle has no size.
        var isValid = newRatio is > 0 and < 1;
        if (!isValid || newRatio == ratio) return;
        ratio = newRatio;
        OnRatioChanged?.Invoke(newRatio);
    }

    private sealed class Splitter : Component,
        IPointerEnterHandler, IPointerExitHandler, IInitializePotentialDragHandler, IDragHandler, IEndDragHandler
    {
        public DockSlider Dock = null!;
        public Shape Grip = null!;

        /// <summary>From the splitter's middle to where the user grabbed it, so that it doesn't jump to the pointer.</summary>
        private Vector2 grabOffset;
        private bool hovered;
        private bool dragged;

        public void OnPointerEnter(PointerEvent pointer) => SetAndShowUse(ref hovered, true);

        public void OnPointerExit(PointerEvent pointer) => SetAndShowUse(ref hovered, false);

        public void OnInitializePotentialDrag(PointerEvent pointer)
        {
            pointer.UseDragThreshold = false;
            grabOffset = pointer.Position - Neighbours.PixelAreaOf(Grip.Rect).Center;
        }

        public void OnDrag(PointerEvent pointer)
        {
            if (!pointer.IsPrimary) return;
            SetAndShowUse(ref dragged, true);
            Dock.DragTo(pointer.Position - grabOffset);
        }

        public void OnEndDrag(PointerEvent pointer) => SetAndShowUse(ref dragged, false);

        protected override void OnDisable()
        {
            SetAndShowUse(ref hovered, false);
            SetAndShowUse(ref dragged, false);
        }

        private void SetAndShowUse(ref bool state, bool value)
        {
            if (state == value) return;
            state = value;
            var inUse = hovered || dragged;
            Grip.Color = inUse ? Dock.theme.Text : Dock.theme.Disabled;
            var resizing = Dock.Axis == 0 ? CursorManager.State.ResizeHorizontal : CursorManager.State.ResizeVertical;
            CursorManager.SetState(inUse ? resizing : CursorManager.State.Default);
        }
    }
}
