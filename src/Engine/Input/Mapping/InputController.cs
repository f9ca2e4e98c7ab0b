namespace Rollendra.Engine.Input;

/// <summary>A device that can be given to players. While it's unplugged, it stays the same object and keeps its players.</summary>
public abstract class InputController(string name, string hardwareId, InputDeviceType type, int id)
{
    public string Name { get; } = name;

    /// <summary>Identifies the make: all devices of one make have the same id, and it never changes.</summary>
    public string HardwareId { get; } = hardwareId;

    public InputDeviceType Type { get; } = type;

    /// <summary>Unique within the type.</summary>
    public int Id { get; internal set; } = id;

    public virtual bool Connected => true;

    /// <summary>How far the bound element is pushed, from 0 to 1.</summary>
    public abstract float Value(ElementBinding binding);

    /// <summary>Whether the bound element was pressed in this frame.</summary>
    public virtual bool WentDown(ElementBinding binding) => false;

    public override string ToString() => Name;
}
