using Rollendra.Engine.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Ui;

/// <summary>The base of all sliders: a bar between two limits, which the user moves with the pointer, keys or a gamepad.</summary>
public abstract class SliderTrack : Button, IView, IInitializePotentialDragHandler, IDragHandler, IMoveHandler
{
    private const int StepsByKey = 20;

    private bool held;

    public float Min { get; set => Change(ref field, value); }

    public float Max { get; set => Change(ref field, value); } = 1;

    /// <summary>The user can only choose multiples of this, counted from the lower limit. 0 allows any value.</summary>
    public float Step { get; set; }

    public TwoToneBar Bar { get; private set; } = null!;

    protected abstract float Shown { get; }

    protected abstract string ShownText { get; }

    public override void OnPointerDown(PointerEvent pointer)
    {
        base.OnPointerDown(pointer);

        // When a gamepad presses the slider, there is no pointer position that it could follow.
        held = pointer is { IsPrimary: true, Target: not null } && IsInteractable;
        OnDrag(pointer);
    }

    public void OnInitializePotentialDrag(PointerEvent pointer) => pointer.UseDragThreshold = false;

    public void OnDrag(PointerEvent pointer)
    {
        if (!held || !pointer.IsPrimary) return;
        var rect = this.Rect();
        var share = (rect.InverseTransformPoint(pointer.Position).x - rect.Rect.XMin) / rect.Size.x;
        var wanted = Snapped(Min + share * (Max - Min), Step);
        if (wanted != Shown) Move(wanted, byPointer: true);
    }

    public override void OnPointerUp(PointerEvent pointer)
    {
        base.OnPointerUp(pointer);
        if (!held || !pointer.IsPrimary) return;
        held = false;
        Release();
    }

    public void OnMove(MoveEvent data)
    {
        if (data.Direction is not (MoveDirection.Left or MoveDirection.Right) || !IsInteractable) return;
        data.Used = true;
        var stride = (Max - Min) / StepsByKey;
        if (Step > 0) stride = Step * MathF.Max(1, MathF.Floor(stride / Step));
        var wanted = Snapped(Shown + (data.Direction == MoveDirection.Right ? stride : -stride), Step > 0 ? Step : stride);
        if (wanted != Shown) Move(wanted, byPointer: false);
    }

    void IView.Build()
    {
        var look = UiTheme.Current;
        this.Sized(height: look.IsWork ? look.FieldHeight : UiTheme.Play.FieldHeight, flexibleWidth: 1).Holds(Bar = View<TwoToneBar>());
        FocusRing.Attach(this, Bar.Track.Radius);
        if (!look.IsWork) Bar.AddGrips();
        StateChanged += () => Bar.ShowUsable(State != SelectableState.Disabled);
        this.Sounding("slider").Repaint();
    }

    protected abstract void Move(float value, bool byPointer);

    protected virtual void Release() { }

    protected float Clamped(float value) => MathF.Max(Min, MathF.Min(Max, value));

    protected void Repaint() => Bar.Show((Shown - Min) / (Max - Min), ShownText);

    protected void Change<T>(ref T field, T value)
    {
        field = value;
        Repaint();
    }

    /// <summary>Counted in decimals, so that three steps of 0.1 are stored as 0.3.</summary>
    private float Snapped(float value, float step) =>
        Clamped(step > 0 ? (float)((decimal)Min + (decimal)MathF.Round((Clamped(value) - Min) / step) * (decimal)step) : value);
}
