using Rollendra.Engine.Input;
using Rollendra.Game.Data;

namespace Rollendra.Game.Input;

/// <summary>Bindings that a player changed; they replace the default map of the same category.</summary>
public sealed class StoredControllerMap
{
    /// <summary>None for what holds for everybody.</summary>
    public PlayerSlot Slot;
    public InputDevice Device = new();
    public ControllerMap Map = new();

    public bool IsFor(PlayerSlot slot, InputController controller) => Slot == slot && Device == InputDevice.For(controller);
}
