using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Ui;

/// <summary>Base class of components that arrange the direct children of their object.</summary>
public abstract class LayoutGroup : Component, ILayoutSized, ILayoutController
{
    private readonly float[] minimum = new float[2];
    private readonly float[] preferred = new float[2];
    private readonly float[] flexible = new float[2];

    [field: Stored]
    public Padding Padding
    {
        get;
        set => Change(ref field, value);
    }

    /// <summary>Where the elements go when there is room left: (0, 0) is the lower left corner, (1, 1) the upper right one.</summary>
    [field: Stored]
    public Vector2 ChildAlign
    {
        get;
        set => Change(ref field, value);
    } = new(0, 1);

    public RectTransform Rect => (RectTransform)Transform;

    /// <summary>The elements that the group arranges, in order.</summary>
    private protected List<RectTransform> Elements { get; } = [];

    public float Minimum(int axis) => minimum[axis];

    public float Preferred(int axis) => preferred[axis];

    public float Flexible(int axis) => flexible[axis];

    public int Priority => 0;

    /// <summary>Returns how much room the group needs along an axis.</summary>
    private protected abstract (float Minimum, float Preferred, float Flexible) MeasureElements(int axis);

    private protected abstract void ArrangeElements(int axis);

    void ILayoutController.Measure(int axis)
    {
        Elements.Clear();
        for (var i = 0; i < Rect.ChildCount; i++)
        {
            if (Rect.GetChild(i) is not RectTransform child || !child.SceneObject.Active) continue;
            if (child.GetComponent<LayoutElement>() is not { Running: true, Ignore: true }) Elements.Add(child);
        }

        (minimum[axis], preferred[axis], flexible[axis]) = MeasureElements(axis);
    }

    void ILayoutController.Arrange(int axis) => ArrangeElements(axis);

    /// <summary>How much of the free room lies to the left of the elements, or above them.</summary>
    private protected float RoomBefore(int axis, float freeRoom) => freeRoom * (axis == 0 ? ChildAlign.x : 1 - ChildAlign.y);

    private protected float PaddingBefore(int axis) => axis == 0 ? Padding.Left : Padding.Top;

    protected override void OnEnable() => Layout.Mark(Rect);

    protected override void OnDisable() => Layout.MarkParent(Rect);

    private protected void Change<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        field = value;
        if (Running) Layout.Mark(Rect);
    }
}
