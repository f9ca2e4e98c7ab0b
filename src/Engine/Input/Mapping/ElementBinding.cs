namespace Rollendra.Engine.Input;

/// <summary>Binds a key, button or stick direction to an action. An axis needs two bindings, one for each direction.</summary>
public sealed class ElementBinding
{
    public string Action = "";

    /// <summary>True if the element moves the action's axis towards -1 instead of 1.</summary>
    public bool Negative;

    /// <summary>The bound key. Only used for keyboards.</summary>
    public KeyCode Key;

    /// <summary>Name of the bound element, such as "Left Stick Right". Used for all other controllers.</summary>
    public string ElementName = "";

    public bool DoesSame(ElementBinding other) => Action == other.Action && Negative == other.Negative;

    public bool HasSameElement(ElementBinding other) => Key == other.Key && ElementName == other.ElementName;
}
