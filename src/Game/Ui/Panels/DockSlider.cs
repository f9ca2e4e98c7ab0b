using Rollendra.Engine.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>Divides its rectangle between two child panels. The user can drag the splitter between them.</summary>
public sealed class DockSlider : Component
{
    /// <summary>The width of the visible line between the panels.</summary>
    private const float LineWidth = 4;

    /// <summary>The width of the invisible area around the line in which the user can start dragging.</summary>
    private const float GrabWidth = 16;
    private const float GripLength = 48;
    private const float GripWidth = 6;

    /// <summary>Dragging can't make a panel smaller than this.</summary>
    private const float MinPanelSize = 80;

    /// <summary>Horizontal: side by side, with the first panel on the left. Vertical: stacked, with the first panel below.</summary>
    public enum Direction { Horizontal, Vertical }

    public RectTransform? first;
    public RectTransform? second;
    public Direction direction;

    private readonly UiTheme theme = UiTheme.Current;

    /// <summary>Raised while the splitter is dragged.</summary>
    public event Action<float>? OnRatioChanged;

    /// <summary>The size of the first panel, from 0 to 1.</summary>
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

    /// <summary>The axis that is divided, as a vector index: 0 is x, for panels side by side, and 1 is y, for stacked ones.</summary>
    private int Axis => (int)direction;

    /// <summary>The part of the grab area that covers the first panel. The rest of it covers the line and the second panel.</summary>
    private float GrabWidthOnFirstPanel
    {
        get
        {
            // A clipped panel may have a scroll bar at its right edge, which the grab area must not cover.
            var mayHaveScrollBar = direction == Direction.Horizontal && first?.GetComponent<Mask>() is not null;
            return mayHaveScrollBar ? 0 : (GrabWidth - LineWidth) / 2;
        }
    }

    /// <summary>Creates the splitter: the invisible grab area, the line in it, and the grip on the line.</summary>
    protected override void Start()
    {
        using var hold = Waking.DeferAwake();
        var isHorizontal = direction == Direction.Horizontal;
        var grabWidthOnSecondPanel = GrabWidth - LineWidth - GrabWidthOnFirstPanel;
        var gripSize = isHorizontal ? new Vector2(GripWidth, GripLength) : new Vector2(GripLength, GripWidth);
        var grip = Box(theme.Disabled, Shape.Pill).At(Corner.Center, 0, 0, gripSize.x, gripSize.y);
        var line = Box(theme.Ground);
        if (isHorizontal) line.Fill(left: GrabWidthOnFirstPanel, right: grabWidthOnSecondPanel);
        else line.Fill(bottom: GrabWidthOnFirstPanel, top: grabWidthOnSecondPanel);
        var grabArea = Box(Color.Clear).Named("Splitter").Holds(line.Holds(grip));
        Handle = this.Add(grabArea).Rect;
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
        // The ratio may come from a file with invalid values.
        var fraction = ratio is > 0 and < 1 ? ratio : 0.5f;
        Place(first, 0, fraction, 0, -LineWidth / 2);
        Place(second, fraction, 1, LineWidth / 2, 0);
        Place(Handle, fraction, fraction, -LineWidth / 2 - GrabWidthOnFirstPanel, GrabWidth - LineWidth / 2 - GrabWidthOnFirstPanel);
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

    /// <summary>Moves the border between the panels to the pointer, but keeps both panels at their minimum size.</summary>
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

        /// <summary>From the splitter's centre to the point where the drag started, so that it doesn't jump to the pointer.</summary>
        private Vector2 grabOffset;
        private bool hovered;
        private bool dragged;

        public void OnPointerEnter(PointerEvent pointer) => SetUse(ref hovered, true);

        public void OnPointerExit(PointerEvent pointer) => SetUse(ref hovered, false);

        public void OnInitializePotentialDrag(PointerEvent pointer)
        {
            pointer.UseDragThreshold = false;
            grabOffset = pointer.Position - Neighbours.PixelAreaOf(Grip.Rect).Center;
        }

        public void OnDrag(PointerEvent pointer)
        {
            if (!pointer.IsPrimary) return;
            SetUse(ref dragged, true);
            Dock.DragTo(pointer.Position - grabOffset);
        }

        public void OnEndDrag(PointerEvent pointer) => SetUse(ref dragged, false);

        protected override void OnDisable()
        {
            SetUse(ref hovered, false);
            SetUse(ref dragged, false);
        }

        /// <summary>Sets <see cref="hovered"/> or <see cref="dragged"/>, and updates the colour of the grip and the cursor.</summary>
        private void SetUse(ref bool field, bool value)
        {
            if (field == value) return;
            field = value;
            var inUse = hovered || dragged;
            Grip.Color = inUse ? Dock.theme.Text : Dock.theme.Disabled;
            var resizing = Dock.Axis == 0 ? CursorManager.State.ResizeHorizontal : CursorManager.State.ResizeVertical;
            CursorManager.SetState(inUse ? resizing : CursorManager.State.Default);
        }
    }
}
