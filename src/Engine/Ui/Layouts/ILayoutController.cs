namespace Rollendra.Engine.Ui;

/// <summary>Sets the sizes and places of other rectangles, or of its own.</summary>
internal interface ILayoutController
{
    /// <summary>Finds out what it needs itself; the elements below it have done so.</summary>
    void Measure(int axis);

    void Arrange(int axis);
}
