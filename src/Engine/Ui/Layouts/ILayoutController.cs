namespace Rollendra.Engine.Ui;

/// <summary>Sets the sizes and places of other rectangles, or of its own.</summary>
internal interface ILayoutController
{
    /// <summary>Finds out how much room the object needs along an axis. The elements below it have already been measured.</summary>
    void Measure(int axis);

    void Arrange(int axis);
}
