using Rollendra.Engine.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>The base of all sliders: a bar between two limits, which the user moves with the pointer, keys or a gamepad.</summary>
public abstract class SliderTrack : Button, IView, IInitializePotentialDragHandler, IDragHandler, IMoveHandler
{
    private const int StepsByKey = 20;

    private bool isHeld;

    public float Min { get; set => SetAndRepaint(ref field, value); }

    public float Max { get; set => SetAndRepaint(ref field, value); } = 1;

    /// <summary>The user can only choose multiples of this, counted from the lower limit. 0 allows any value.</summary>
    public float Step { get; set; }

    public TwoToneBar Bar { get; private set; } = null!;

    protected abstract float Shown { get; }

    protected abstract string ShownText { get; }

    public override void OnPointerDown(PointerEvent pointer)
    {
        base.OnPointerDown(pointer);

        // When a gamepad presses the slider, there is no pointer position that it could follow.
        isHeld = pointer is { IsPrimary: true, Target: not null } && IsInteractable;
        OnDrag(pointer);
    }

    public void OnInitializePotentialDrag(PointerEvent pointer) => pointer.UseDragThreshold = false;

    public void OnDrag(PointerEvent pointer)
    {
        if (!isHeld || !pointer.IsPrimary) return;
        var rect = this.Rect();
        var fraction = (rect.InverseTransformPoint(pointer.Position).x - rect.Rect.XMin) / rect.Size.x;
        var newValue = Snapped(Min + fraction * (Max - Min), Step);
        if (newValue != Shown) Move(newValue, byPointer: true);
    }

    public override void OnPointerUp(PointerEvent pointer)
    {
        base.OnPointerUp(pointer);
        if (!isHeld || !pointer.IsPrimary) return;
        isHeld = false;
        Release();
    }

    /// <summary>Moves the slider by an arrow key or the stick.</summary>
    public void OnMove(MoveEvent data)
    {
        if (data.Direction is not (MoveDirection.Left or MoveDirection.Right) || !IsInteractable) return;
        data.Used = true;

        // If only multiples of a step are allowed, a key moves the slider by as many whole steps, but at least by one.
        var distance = (Max - Min) / StepsByKey;
        if (Step > 0) distance = Step * MathF.Max(1, MathF.Floor(distance / Step));
        var moved = Shown + (data.Direction == MoveDirection.Right ? distance : -distance);
        var newValue = Snapped(moved, Step > 0 ? Step : distance);
        if (newValue != Shown) Move(newValue, byPointer: false);
    }

    void IView.Build()
    {
        var theme = UiTheme.Current;
        this.Sized(height: theme.IsWork ? theme.FieldHeight : UiTheme.Play.FieldHeight, flexibleWidth: 1).Holds(Bar = View<TwoToneBar>());
        FocusRing.Attach(this, Bar.Track.Radius);
        if (!theme.IsWork) Bar.AddGrips();
        StateChanged += () => Bar.ShowUsable(State != SelectableState.Disabled);
        this.WithSound("slider").Repaint();
    }

    protected abstract void Move(float value, bool byPointer);

    protected virtual void Release() { }

    protected float Clamped(float value) => MathF.Max(Min, MathF.Min(Max, value));

    protected void Repaint() => Bar.Show((Shown - Min) / (Max - Min), ShownText);

    protected void SetAndRepaint<T>(ref T field, T value)
    {
        field = value;
        Repaint();
    }

    /// <summary>Returns the nearest value that is allowed. A step of 0 allows all between the limits.</summary>
    private float Snapped(float value, float step)
    {
        var hasSteps = step > 0;
        if (!hasSteps) return Clamped(value);

        // Counted in decimals, so that three steps of 0.1 are stored as 0.3.
        var steps = MathF.Round((Clamped(value) - Min) / step);
        var snapped = (decimal)Min + (decimal)steps * (decimal)step;
        return Clamped((float)snapped);
    }
}
