namespace Rollendra.Engine.Ui;

/// <summary>
/// Tells layouts how much room an element needs. Axis 0 is the width, 1 the height. If a method returns -1, the value comes from the
/// object's other components.
/// </summary>
public interface ILayoutSized
{
    float Minimum(int axis);
    float Preferred(int axis);

    /// <summary>The element's share of the room that is left over.</summary>
    float Flexible(int axis);

    /// <summary>If several components of an object return a value, the one with the highest priority is used.</summary>
    int Priority { get; }
}
