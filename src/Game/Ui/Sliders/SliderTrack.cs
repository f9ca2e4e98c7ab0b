using Rollendra.Engine.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>The base of all sliders. The user can change the value with the pointer, arrow keys or a gamepad.</summary>
public abstract class SliderTrack : Button, IView, IInitializePotentialDragHandler, IDragHandler, IMoveHandler
{
    /// <summary>The number of key presses that move the slider from one end to the other.</summary>
    private const int StepsByKey = 20;

    private bool isHeld;

    public float Min { get; set => SetAndRepaint(ref field, value); }

    public float Max { get; set => SetAndRepaint(ref field, value); } = 1;

    /// <summary>The distance between allowed values, starting at the lower limit. 0 allows all values.</summary>
    public float Step { get; set; }

    public TwoToneBar Bar { get; private set; } = null!;

    protected abstract float ShownValue { get; }

    protected abstract string ShownText { get; }

    public override void OnPointerDown(PointerEvent pointer)
    {
        base.OnPointerDown(pointer);

        // The target is null if a gamepad presses the slider. Then there is no pointer to follow.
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
        if (newValue != ShownValue) Move(newValue, byPointer: true);
    }

    public override void OnPointerUp(PointerEvent pointer)
    {
        base.OnPointerUp(pointer);
        if (!isHeld || !pointer.IsPrimary) return;
        isHeld = false;
        Release();
    }

    /// <summary>Moves the slider when the user presses an arrow key or moves the stick of a gamepad.</summary>
    public void OnMove(MoveEvent data)
    {
        if (data.Direction is not (MoveDirection.Left or MoveDirection.Right) || !IsInteractable) return;
        data.Used = true;

        // If the slider has steps, round the distance down to a whole number of steps, but move by at least one.
        var distance = (Max - Min) / StepsByKey;
        if (Step > 0) distance = Step * MathF.Max(1, MathF.Floor(distance / Step));
        var moved = ShownValue + (data.Direction == MoveDirection.Right ? distance : -distance);

        // Even a slider without steps snaps here, to multiples of the distance, so that the keys lead to round values.
        var newValue = Snapped(moved, Step > 0 ? Step : distance);
        if (newValue != ShownValue) Move(newValue, byPointer: false);
    }

    void IView.Build()
    {
        var theme = UiTheme.Current;
        this.Sized(height: theme.IsEditor ? theme.FieldHeight : UiTheme.Play.FieldHeight, flexibleWidth: 1).Holds(Bar = View<TwoToneBar>());
        FocusRing.Attach(this, Bar.Track.Radius);
        if (!theme.IsEditor) Bar.AddGrips();
        StateChanged += () => Bar.ShowUsable(State != SelectableState.Disabled);
        this.WithSound("slider").Repaint();
    }

    protected abstract void Move(float value, bool byPointer);

    protected virtual void Release() { }

    protected float Clamped(float value) => MathF.Max(Min, MathF.Min(Max, value));

    protected void Repaint() => Bar.Show((ShownValue - Min) / (Max - Min), ShownText);

    protected void SetAndRepaint<T>(ref T field, T value)
    {
        field = value;
        Repaint();
    }

    /// <summary>Returns the nearest allowed value. If the step is 0, all values between the limits are allowed.</summary>
    private float Snapped(float value, float step)
    {
        var hasSteps = step > 0;
        if (!hasSteps) return Clamped(value);

        // Calculated as decimal to avoid rounding errors: three steps of 0.1 must result in 0.3.
        var steps = MathF.Round((Clamped(value) - Min) / step);
        var snapped = (decimal)Min + (decimal)steps * (decimal)step;
        return Clamped((float)snapped);
    }
}
