/*
 * Builds a column of three vector fields for a curve point's position and handles, above a row
 * with an add and a delete button. Build creates the fields and the delete button, so it has to
 * run before Value or CanBeDeleted is used. Edits and clicks only raise events; changing the curve
 * is left to the subscribers.
 */
using Rollendra.Engine.Ui;
using Rollendra.Game.Inspector;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Dialogs;

/// <summary>Edits one point of a curve as numbers, with buttons to copy and delete it. Setting the value in code raises no event.</summary>
public sealed class BezierPointUi : Component, IView, IUiBinding<BezierPoint>
{
    private static readonly ButtonLook addLook = new(new Color(0, 0.7f, 0), Color.White);
    private static readonly ButtonLook deleteLook = new(new Color(0.7f, 0, 0), Color.White);

    private Vector3Field position = null!;
    private Vector3Field handle1 = null!;
    private Vector3Field handle2 = null!;
    private OldButton delete = null!;
    /// <summary>
    /// Has no input field. Keeps the rotation of the last assigned point, or 0 before any
    /// assignment, so that reading Value can pass it on.
    /// </summary>
    private float roll;

    public event Action? OnAdd;

    public event Action? OnDelete;

    public event Action<BezierPoint>? OnValueChanged;

    /// <summary>The point's roll can't be edited, and is returned unchanged.</summary>
    public BezierPoint Value
    {
        // Reports Broken whatever point was assigned, since the setter stores no handle type.
        get => new(position.Value, handle1.Value, handle2.Value, roll, BezierPoint.HandleTypeEnum.Broken);
        set
        {
            position.Value = value.Position;
            handle1.Value = value.Handle1;
            handle2.Value = value.Handle2;
            roll = value.NormalRotation;
        }
    }

    public bool CanBeDeleted
    {
        set => delete.Interactable = value;
    }

    void IView.Build()
    {
        var theme = UiTheme.Current;
        this.WithBackground(theme.Panel, theme.PanelRadius).AsColumn(gap: Space.Tiny,
                LabelledField("Position", out position),
                LabelledField("Handle 1", out handle1),
                LabelledField("Handle 2", out handle2),
                Row(
                    SmallButton(GoogleIcons.add, addLook).WithTooltip("Add a point").WhenClickedOnce(() => OnAdd?.Invoke()),
                    delete = SmallButton(GoogleIcons.delete, deleteLook).WithTooltip("Delete this point")
                        .WhenClickedOnce(() => OnDelete?.Invoke())))
            .Padded(Space.Small);
    }

    private static OldButton SmallButton(string icon, ButtonLook look) =>
        PushButton(icon, null, look).With(button => button.IconSize = 30).Stretching().Sized(height: 36);

    private RowLayout LabelledField(string name, out Vector3Field vectorField)
    {
        vectorField = View<Vector3Field>();
        // Ignores the changed vector and rebuilds the whole point from all three fields, so
        // editing "Handle 1" also reports the current position, second handle and roll.
        vectorField.OnValueChanged += _ => OnValueChanged?.Invoke(Value);
        return Row(Caption(name.ToUpperInvariant()).Sized(width: 200), vectorField).Named(name);
    }
}
