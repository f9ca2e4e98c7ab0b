using Rollendra.Engine.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>Divides its rectangle between two panels that lie directly in it, with a splitter between them that can be dragged.</summary>
public sealed class DockSlider : Component
{
    private const float Thickness = 4;
    private const float Reach = 16;
    private const float GripLength = 48;

    /// <summary>Dragging can't make a panel smaller than this.</summary>
    private const float SmallestPanel = 80;

    /// <summary>Side by side with the first one left, or stacked with the first one below.</summary>
    public enum Direction { Horizontal, Vertical }

    public RectTransform? first;
    public RectTransform? second;
    public Direction direction;

    private readonly UiTheme look = UiTheme.Current;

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

    private int Axis => (int)direction;

    /// <summary>How far the splitter covers the first panel: 0 if that is on the left and clipped, as it may have a scroll bar.</summary>
    private float Overlap => direction == Direction.Horizontal && first?.GetComponent<Mask>() is not null ? 0 : (Reach - Thickness) / 2;

    protected override void Start()
    {
        using var hold = Waking.HoldBack();
        var across = direction == Direction.Horizontal;
        var beyond = Reach - Thickness - Overlap;
        var grip = Box(look.Disabled, Shape.Pill).At(Corner.Center, 0, 0, across ? 6 : GripLength, across ? GripLength : 6);
        var line = Box(look.Ground).Fill(across ? Overlap : 0, across ? 0 : Overlap, across ? beyond : 0, across ? 0 : beyond);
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
        var share = ratio is > 0 and < 1 ? ratio : 0.5f;
        Span(first, 0, share, 0, -Thickness / 2);
        Span(second, share, 1, Thickness / 2, 0);
        Span(Handle, share, share, -Thickness / 2 - Overlap, Reach - Thickness / 2 - Overlap);
    }

    private void Span(RectTransform? panel, float from, float to, float startOffset, float endOffset)
    {
        if (panel is not { IsAlive: true }) return;
        Vector2 Along(float value, float across) => Axis == 0 ? new Vector2(value, across) : new Vector2(across, value);
        panel.AnchorMin = Along(from, 0);
        panel.AnchorMax = Along(to, 1);
        panel.OffsetMin = Along(startOffset, 0);
        panel.OffsetMax = Along(endOffset, 0);
    }

    private void DragTo(Vector2 place)
    {
        var area = this.Rect().Rect;
        var least = MathF.Min(0.5f, SmallestPanel / area.Size[Axis]);
        var wanted = Math.Clamp((this.Rect().InverseTransformPoint(place)[Axis] - area.Min[Axis]) / area.Size[Axis], least, 1 - least);
        if (wanted is not (> 0 and < 1) || wanted == ratio) return;
        ratio = wanted;
        OnRatioChanged?.Invoke(wanted);
    }

    private sealed class Splitter : Component,
        IPointerEnterHandler, IPointerExitHandler, IInitializePotentialDragHandler, IDragHandler, IEndDragHandler
    {
        public DockSlider Dock = null!;
        public Shape Grip = null!;

        /// <summary>From the splitter's middle to where the user grabbed it, so that it doesn't jump to the pointer.</summary>
        private Vector2 taken;
        private bool hovered;
        private bool dragged;

        public void OnPointerEnter(PointerEvent pointer) => Set(ref hovered, true);

        public void OnPointerExit(PointerEvent pointer) => Set(ref hovered, false);

        public void OnInitializePotentialDrag(PointerEvent pointer)
        {
            pointer.UseDragThreshold = false;
            taken = pointer.Position - Neighbours.AreaOf(Grip.Rect).Center;
        }

        public void OnDrag(PointerEvent pointer)
        {
            if (!pointer.IsPrimary) return;
            Set(ref dragged, true);
            Dock.DragTo(pointer.Position - taken);
        }

        public void OnEndDrag(PointerEvent pointer) => Set(ref dragged, false);

        protected override void OnDisable()
        {
            Set(ref hovered, false);
            Set(ref dragged, false);
        }

        private void Set(ref bool state, bool value)
        {
            if (state == value) return;
            state = value;
            var inUse = hovered || dragged;
            Grip.Color = inUse ? Dock.look.Text : Dock.look.Disabled;
            var resizing = Dock.Axis == 0 ? CursorManager.State.ResizeHorizontal : CursorManager.State.ResizeVertical;
            CursorManager.SetState(inUse ? resizing : CursorManager.State.Default);
        }
    }
}
