/*
 * Supplies sizes that take precedence over those of a layout group on the same object. Each setter
 * goes through Change(), which marks the topmost layout around the element, and the new values are
 * read when Layout next measures and arranges it.
 */
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Ui;

/// <summary>Overrides how much room an element needs in layouts. Values of -1 come from the object's other components.</summary>
public sealed class LayoutElement : Component, ILayoutSized
{
    /// <summary>Whether layouts leave the element where it is, and reserve no room for it.</summary>
    [field: Stored]
    public bool Ignore
    {
        get;
        set => Change(ref field, value);
    }

    [field: Stored]
    public float MinWidth
    {
        get;
        set => Change(ref field, value);
    } = -1;

    [field: Stored]
    public float MinHeight
    {
        get;
        set => Change(ref field, value);
    } = -1;

    [field: Stored]
    public float PreferredWidth
    {
        get;
        set => Change(ref field, value);
    } = -1;

    [field: Stored]
    public float PreferredHeight
    {
        get;
        set => Change(ref field, value);
    } = -1;

    [field: Stored]
    public float FlexibleWidth
    {
        get;
        set => Change(ref field, value);
    } = -1;

    [field: Stored]
    public float FlexibleHeight
    {
        get;
        set => Change(ref field, value);
    } = -1;

    public float Minimum(int axis) => axis == 0 ? MinWidth : MinHeight;

    public float Preferred(int axis) => axis == 0 ? PreferredWidth : PreferredHeight;

    public float Flexible(int axis) => axis == 0 ? FlexibleWidth : FlexibleHeight;

    /// <summary>
    /// Ranks above the 0 of a LayoutGroup, so a MinWidth of 50 wins over a group's minimum of 120.
    /// At -1, FindValue() skips this component and the 120 counts.
    /// </summary>
    public int Priority => 1;

    protected override void OnEnable() => MarkParent();

    protected override void OnDisable() => MarkParent();

    private void MarkParent() => Layout.Mark((RectTransform)Transform);

    private void Change<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        field = value;
        // A component that isn't running is skipped by FindValue(), so its values matter only from
        // OnEnable() on, which marks the layout itself.
        if (Running) MarkParent();
    }
}
