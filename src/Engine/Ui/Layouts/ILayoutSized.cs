namespace Rollendra.Engine.Ui;

/// <summary>
/// Tells layouts how much room an element wants. Axis 0 is the width, 1 the height. A method that returns -1 leaves the value to the
/// object's other components.
/// </summary>
public interface ILayoutSized
{
    float Minimum(int axis);
    float Preferred(int axis);

    /// <summary>The element's share of the room that is left over.</summary>
    float Flexible(int axis);

    /// <summary>If several components of an object return a value, that of the highest priority counts.</summary>
    int Priority { get; }
}
