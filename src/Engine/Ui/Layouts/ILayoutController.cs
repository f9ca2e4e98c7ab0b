namespace Rollendra.Engine.Ui;

/// <summary>A component that sets the size and position of its own rectangle or of its children.</summary>
internal interface ILayoutController
{
    /// <summary>Calculates how much room the object needs along an axis. Its children have already been measured.</summary>
    void Measure(int axis);

    void Arrange(int axis);
}
