using Rollendra.Engine.Input;
using Rollendra.Game.Data;

namespace Rollendra.Game.Input;

/// <summary>A map in which a player changed bindings. It replaces the default map of the same category.</summary>
public sealed class StoredControllerMap
{
    /// <summary><see cref="PlayerSlot.None"/> for the actions that work for everybody, such as a pause.</summary>
    public PlayerSlot Slot;
    public InputDevice Device = new();
    public ControllerMap Map = new();

    /// <summary>The bindings of the map that differ from the default ones.</summary>
    internal List<ElementBinding> ChosenBindings
    {
        get
        {
            var defaults = DefaultBindings;
            return Map.Bindings.FindAll(binding =>
            {
                // If the action has more or fewer keys than by default, all of them count as chosen.
                var hasDefaultCount = defaults.Count(binding.DoesSame) == Map.Bindings.Count(binding.DoesSame);
                return !hasDefaultCount || !defaults.Exists(other => other.DoesSame(binding) && other.HasSameElement(binding));
            });
        }
    }

    /// <summary>Whether all bindings are the default ones again.</summary>
    internal bool ChangesNothing => ChosenBindings.Count == 0 && Map.Bindings.Count == DefaultBindings.Count;

    private List<ElementBinding> DefaultBindings =>
        DefaultMaps.For(Slot, Device.type, Map.Layout).FirstOrDefault(map => map.Category == Map.Category)?.Bindings ?? [];

    public bool IsFor(PlayerSlot slot, InputController controller) => Slot == slot && Device == InputDevice.For(controller);

    /// <summary>Replaces invalid bindings, since the file may have been edited. Returns false if the map can't be used.</summary>
    internal bool TryCorrect()
    {
        if (!Enum.IsDefined(Slot) || Device.KnownTo(Slot) is not { } known) return false;
        Device = known;
        ResetBindings(binding => binding is null || !IsOnDevice(binding) || !IsKnown(binding));

        // A map may only be empty if its category has a single action, and the player gave the key of that action to another one.
        return Map.Bindings.Count > 0 || DefaultBindings.Count == 1;
    }

    /// <summary>Removes matching bindings that the player chose. Default ones stay: they have no effect while the key is taken.</summary>
    internal void RemoveChosen(Predicate<ElementBinding> which)
    {
        var chosen = ChosenBindings;
        ResetBindings(binding => chosen.Contains(binding) && which(binding));
    }

    /// <summary>Removes the matching bindings. Actions that have none left get their default ones again.</summary>
    private void ResetBindings(Predicate<ElementBinding> which)
    {
        var removed = Map.Bindings.RemoveAll(which);
        if (removed == 0) return;
        var defaultsOfUnbound = DefaultBindings.FindAll(binding => !Map.Bindings.Exists(binding.DoesSame));
        Map.Bindings.AddRange(defaultsOfUnbound);
    }

    /// <summary>Includes actions without a default button, because players can give them one.</summary>
    private bool IsKnown(ElementBinding binding) =>
        DefaultBindings.Exists(binding.DoesSame)
        || Bindable.Of(Slot).Any(action => action.Category == Map.Category && action.Matches(binding));

    private bool IsOnDevice(ElementBinding binding) => Device.type == InputDeviceType.Keyboard
        ? binding.Key != KeyCode.None && Enum.IsDefined(binding.Key)
        : Gamepad.TryFind(binding.ElementName, out _);
}
