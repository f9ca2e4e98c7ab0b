namespace Rollendra.Engine.Input;

/// <summary>An input device that can be assigned to players. It keeps its players while it is unplugged.</summary>
public abstract class InputController(string name, string hardwareId, InputDeviceType type, int id)
{
    public string Name { get; } = name;

    /// <summary>Identifies the device's model. It never changes, and is the same for all devices of this model.</summary>
    public string HardwareId { get; } = hardwareId;

    public InputDeviceType Type { get; } = type;

    /// <summary>Unique among the controllers of the same type.</summary>
    public int Id { get; internal set; } = id;

    public virtual bool Connected => true;

    /// <summary>Returns how far the bound element is pressed, from 0 to 1.</summary>
    public abstract float Value(ElementBinding binding);

    /// <summary>Returns true if the bound element was pressed in this frame.</summary>
    public virtual bool WentDown(ElementBinding binding) => false;

    public override string ToString() => Name;
}
