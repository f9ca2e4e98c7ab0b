/*
 * Derives one side of a rectangle from the other during layout, and asks for a new layout when its
 * settings change or it's enabled.
 */
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Ui;

public enum AspectMode { None, WidthControlsHeight, HeightControlsWidth }

/// <summary>Keeps a rectangle's aspect ratio.</summary>
public sealed class AspectFitter : Component, ILayoutController
{
    [field: Stored]
    public AspectMode Mode
    {
        get;
        set
        {
            field = value;
            if (Running) Layout.Mark((RectTransform)Transform);
        }
    }

    /// <summary>The width for a height of 1.</summary>
    [field: Stored]
    public float AspectRatio
    {
        get;
        set
        {
            // Written as a negation so that NaN is refused along with zero and negatives; Arrange
            // divides by the ratio.
            if (field == value || !(value > 0)) return;
            field = value;
            if (Running) Layout.Mark((RectTransform)Transform);
        }
    } = 1;

    void ILayoutController.Measure(int axis) { }

    void ILayoutController.Arrange(int axis)
    {
        var rect = (RectTransform)Transform;
        // The height follows in the pass for axis 1, from the width as it is then: width 300 at
        // ratio 2 gives height 150.
        if (axis == 1 && Mode == AspectMode.WidthControlsHeight) rect.SetLength(1, rect.Size.x / AspectRatio);
        if (axis == 0 && Mode == AspectMode.HeightControlsWidth) rect.SetLength(0, rect.Size.y * AspectRatio);
    }

    protected override void OnEnable() => Layout.Mark((RectTransform)Transform);
}
