namespace Rollendra.Engine.Ui;

/// <summary>Tells layouts how much room an element wants; axis 0 is the width, 1 the height, -1 as an answer says nothing.</summary>
public interface ILayoutSized
{
    float Minimum(int axis);
    float Preferred(int axis);

    /// <summary>Its share of what is left over.</summary>
    float Flexible(int axis);

    /// <summary>Where several speak for one element, the highest is heard.</summary>
    int Priority { get; }
}
