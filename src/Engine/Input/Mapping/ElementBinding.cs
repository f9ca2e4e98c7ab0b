namespace Rollendra.Engine.Input;

/// <summary>Binds a key, or another element of a controller, to an action. An axis needs two bindings, one for each direction.</summary>
public sealed class ElementBinding
{
    public string Action = "";

    /// <summary>The element pushes the axis towards -1.</summary>
    public bool Negative;

    /// <summary>For keyboards.</summary>
    public KeyCode Key;

    /// <summary>For everything else, such as "Left Stick Right".</summary>
    public string ElementName = "";

    public bool DoesSame(ElementBinding other) => Action == other.Action && Negative == other.Negative;

    public bool HasSameElement(ElementBinding other) => Key == other.Key && ElementName == other.ElementName;
}
