using Rollendra.Engine.Ui;
using Rollendra.Game.Editor;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Inspector;

/// <summary>What the inspector shows for a point of a curve or one of its handles.</summary>
public sealed class CurveMode : Component, IView, IMode
{
    private const float Faded = 0.2f;

    private Shape prevHandlerGraphic = null!;
    private Shape prevLineGraphic = null!;
    private Shape pointGraphic = null!;
    private Shape nextLineGraphic = null!;
    private Shape nextHandlerGraphic = null!;
    private OldButton delete = null!;
    private SwitchToggle loopToggle = null!;
    private PropertyBinding<AlignMode> alignMode = null!;
    private SceneObject? selected;
    private BezierPointGizmo gizmo = null!;

    /// <summary>
    /// Position of the selected handle when the other one was last aligned with it. When it moves, they are aligned again. Also set when a
    /// handle is selected, because that alone must not change the curve. Null after the author has chosen another alignment, so that this
    /// is applied at once.
    /// </summary>
    private Vector3? lastAlignedPosition;

    /// <summary>
    /// Positions of both handles when one of them was selected. If an undo moves the selected handle back, the other one returns, too.
    /// </summary>
    private (Vector3 Selected, Vector3 Other)? handlesWhenSelected;

    public bool IsHandlerASelected => gizmo is { IsAlive: true } && selected == gizmo.HandlerA.SceneObject;

    public bool IsHandlerBSelected => gizmo is { IsAlive: true } && selected == gizmo.HandlerB.SceneObject;

    public bool IsHandlerSelected => IsHandlerASelected || IsHandlerBSelected;

    private Transform OtherHandle => IsHandlerASelected ? gizmo.HandlerB : gizmo.HandlerA;

    private CurveInGameEditor CurveEditor => gizmo.GetComponentInParent<CurveInGameEditor>()!;

    /// <summary>Shows the selected point or handle. If something else is selected, the panel is hidden.</summary>
    public void Inspect(SceneObject block, Action refresh)
    {
        selected = block;

        // Null if the selected object isn't a point or handle of a curve. The panel is hidden then, so that nothing uses the gizmo.
        gizmo = block.GetComponentInParent<BezierPointGizmo>()!;
        SceneObject.Active = gizmo is not null;
        if (gizmo is null) return;

        lastAlignedPosition = block.Transform.LocalPosition;
        handlesWhenSelected = (block.Transform.LocalPosition, OtherHandle.LocalPosition);
        delete.Interactable = CurveEditor.CanRemove;
        loopToggle.Value = CurveEditor.Close;
        foreach (var graphic in new[] { prevHandlerGraphic, prevLineGraphic, nextLineGraphic, nextHandlerGraphic })
            graphic.SceneObject.Active = gizmo.ShowHandles;
        SelectGraphic();
    }

    public static void Select(SceneObject part) => BuilderManager.Instance.SelectedPrefab.Value = part;

    /// <param name="i">0 puts it before the selected point, 1 after it.</param>
    public void AddOffset(int i, BezierPoint point)
    {
        var added = CurveEditor.CreatePoint(point);
        added.Transform.SiblingIndex = gizmo.Transform.SiblingIndex + i;
        CurveEditor.TriggerCurveUpdate();
        Select(added.SceneObject);
    }

    /// <summary>Points the other handle in the opposite direction of the selected one.</summary>
    /// <param name="sameLength">Whether to give it the same length, too.</param>
    public void Align(bool sameLength)
    {
        var opposite = -selected!.Transform.LocalPosition;
        OtherHandle.LocalPosition = sameLength ? opposite : opposite.Normalized * OtherHandle.LocalPosition.Length;
    }

    void IView.Build()
    {
        var theme = UiTheme.Current;
        var label = View<ComponentLabel>();
        var alignment = ListView.Choice(mode => $"{mode}".ToUpperInvariant());
        this.AsColumn(gap: 12,
            label,
            Row(
                EditorButton(GoogleIcons.chevron_left).WithTooltip("Previous point").WhenClicked(() => Select(Neighbour(-1).SceneObject)),
                Row(gap: 0,
                    prevHandlerGraphic = Dot(BezierPointGizmo.BeforeColor, 32, () => gizmo.HandlerA),
                    prevLineGraphic = Box(theme.Disabled).Stretching().Sized(height: 3),
                    pointGraphic = Dot(Color.White, 44, () => gizmo),
                    nextLineGraphic = Box(theme.Disabled).Stretching().Sized(height: 3),
                    nextHandlerGraphic = Dot(BezierPointGizmo.AfterColor, 32, () => gizmo.HandlerB))
                    .Aligned(Corner.Center).Padded(new Padding(Space.Small, 0)).Stretching(),
                EditorButton(GoogleIcons.chevron_right).WithTooltip("Next point").WhenClicked(() => Select(Neighbour(1).SceneObject)))
                .Padded(new Padding(0, Space.Tiny)),
            Row(
                Key(GoogleIcons.add, "ADD BEFORE").WhenClickedOnce(() => AddOffset(0, gizmo.Point)),
                Key(GoogleIcons.add, "ADD AFTER").WhenClickedOnce(() => AddOffset(1, gizmo.Point))),
            Row(
                Key(GoogleIcons.content_cut, "CUT BEFORE").WhenClickedOnce(() => AddOffset(0, Between(Neighbour(-1).Point, gizmo.Point))),
                Key(GoogleIcons.content_cut, "CUT AFTER").WhenClickedOnce(() => AddOffset(1, Between(gizmo.Point, Neighbour(1).Point)))),
            Row(
                Key(GoogleIcons.swap_horiz, "REVERSE").WhenClicked(Reverse),
                delete = Key(GoogleIcons.delete, "DELETE", ButtonLook.Delete).WhenClickedOnce(() => CurveEditor.Remove(gizmo))),
            Row(Caption("LOOP").Sized(flexibleWidth: 1), loopToggle = View<SwitchToggle>()).Sized(height: theme.RowHeight),
            Caption("HANDLES"),
            alignment).Hidden();

        label.ComponentName = "CURVE POINT";
        label.AddOption("Delete", () => CurveEditor.Exit());
        alignMode = alignment.EnumBind<AlignMode>();
        alignMode.OnValueChanged += _ => (lastAlignedPosition, handlesWhenSelected) = (null, null);
        alignment.AllowSwitchOff = false;
        loopToggle.OnValueChanged += closed =>
        {
            if (closed != CurveEditor.Close) CurveEditor.Close = closed;
        };
    }

    /// <summary>Lets the other handle follow the selected one, as the chosen alignment says.</summary>
    protected override void Update()
    {
        if (!IsHandlerSelected || alignMode.Value == AlignMode.None) return;

        var position = selected!.Transform.LocalPosition;
        if (position == lastAlignedPosition) return;

        lastAlignedPosition = position;

        // If the drag was undone, the other handle returns to its old position, too.
        if (handlesWhenSelected is { } before && before.Selected == position) OtherHandle.LocalPosition = before.Other;
        else Align(sameLength: alignMode.Value == AlignMode.Mirror);
    }

    /// <summary>Makes a button with little padding, because two of them have to fit side by side.</summary>
    private static OldButton Key(string icon, string text, ButtonLook? look = null) =>
        PushButton(icon, text, look, UiTheme.Current.ButtonText with { Size = 18 }).Stretching()
            .With(static key => key.GetComponent<RowLayout>()!.Padding = new Padding(Space.Tiny, 0));

    private static Shape Dot(Color color, float size, Func<Component> getTarget)
    {
        var dot = Box(color, Shape.Pill).Stroked(color, Style.EditorStroke).Sized(size, size);
        FocusRing.Attach(dot.SceneObject.AddComponent<Button>().WithSound().WhenClicked(() => Select(getTarget().SceneObject)), Shape.Pill);
        return dot;
    }

    /// <summary>Returns a point in the middle of a segment, with the track's roll there and handles of length 1 along the curve.</summary>
    private static BezierPoint Between(BezierPoint first, BezierPoint second)
    {
        // Moves the segment to the origin. Far from it, the small difference between the points at 0.499 and 0.501 would be imprecise.
        var start = first with { Position = Vector3.Zero };
        var end = second with { Position = second.Position - first.Position };
        var onwards = (BezierCurve.GetPoint(start, end, 0.501f) - BezierCurve.GetPoint(start, end, 0.499f)).Normalized;
        var middle = BezierCurve.GetPoint(first, second, 0.5f);
        var roll = (first.NormalRotation + second.NormalRotation) / 2;
        return new BezierPoint(
            BezierPointGizmo.RoundOff(middle), BezierPointGizmo.RoundOff(-onwards), BezierPointGizmo.RoundOff(onwards), roll);
    }

    /// <summary>Returns the next or previous point, or the point itself at the end of an open curve.</summary>
    private BezierPointGizmo Neighbour(int step)
    {
        var points = CurveEditor.Points;
        var index = points.IndexOf(gizmo) + step;
        index = CurveEditor.Close ? (index + points.Count) % points.Count : Math.Clamp(index, 0, points.Count - 1);
        return points[index];
    }

    private void Reverse()
    {
        CurveEditor.Reverse();
        SelectGraphic();
    }

    private void SelectGraphic()
    {
        var selectedGraphic = pointGraphic;
        if (IsHandlerASelected) selectedGraphic = prevHandlerGraphic;
        if (IsHandlerBSelected) selectedGraphic = nextHandlerGraphic;
        foreach (var graphic in new[] { prevHandlerGraphic, pointGraphic, nextHandlerGraphic })
            graphic.Color = graphic.Color.WithAlpha(graphic == selectedGraphic ? 1 : Faded);
    }
}
