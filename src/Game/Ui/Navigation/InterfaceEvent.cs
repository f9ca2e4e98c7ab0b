using Rollendra.Engine.Input;

namespace Rollendra.Game.Ui;

public enum InterfaceEventType { KeyDown, KeyUp, MouseDown, MouseUp }

/// <summary>A key or mouse button that went down or up.</summary>
public sealed class InterfaceEvent(InterfaceEventType type, KeyModifiers modifiers)
{
    public InterfaceEventType Type => type;

    public KeyModifiers Modifiers => modifiers;

    public KeyCode KeyCode { get; init; }

    public MouseButton Button { get; init; }

    /// <summary>The key was down already and is still held.</summary>
    public bool Repeated { get; init; }

    public bool Used { get; private set; }

    /// <summary>Keeps the event from the listeners that come later.</summary>
    public void Use() => Used = true;
}
