/*
 * Sets the rectangle's own length during Layout's arranging pass, before a layout group on the
 * same object divides that length among the children.
 */
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Ui;

public enum SizeFit { None, Minimum, Preferred }

/// <summary>Resizes a rectangle to the minimum or preferred size of its content.</summary>
public sealed class SizeFitter : Component, ILayoutController
{
    [field: Stored]
    public SizeFit Width
    {
        get;
        set => Change(ref field, value);
    }

    [field: Stored]
    public SizeFit Height
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>
    /// Empty because Arrange() asks the object's other components, which have been measured along
    /// this axis by then.
    /// </summary>
    void ILayoutController.Measure(int axis) { }

    void ILayoutController.Arrange(int axis)
    {
        var fit = axis == 0 ? Width : Height;
        if (fit == SizeFit.None) return;
        var rect = (RectTransform)Transform;
        // PreferredOf() never goes below the minimum: a minimum of 80 and a preferred width of 60
        // give 80.
        rect.SetLength(axis, fit == SizeFit.Minimum ? Layout.MinimumOf(rect, axis) : Layout.PreferredOf(rect, axis));
    }

    protected override void OnEnable() => Layout.Mark((RectTransform)Transform);

    private void Change(ref SizeFit field, SizeFit value)
    {
        if (field == value) return;
        field = value;
        if (Running) Layout.Mark((RectTransform)Transform);
    }
}
