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

    /// <summary>Whether this is a repeat of a key that is held down.</summary>
    public bool Repeated { get; init; }

    public bool Used { get; private set; }

    /// <summary>Marks the event as handled, so that the remaining listeners don't get it.</summary>
    public void Use() => Used = true;
}
