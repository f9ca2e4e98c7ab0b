using Rollendra.Engine.Input;
using Rollendra.Game.Data;

namespace Rollendra.Game.Input;

/// <summary>Bindings that a player changed; they replace the default map of the same category.</summary>
public sealed class StoredControllerMap
{
    /// <summary><see cref="PlayerSlot.None"/> for the actions that work for everybody, such as a pause.</summary>
    public PlayerSlot Slot;
    public InputDevice Device = new();
    public ControllerMap Map = new();

    /// <summary>The bindings that the player changed, without those that are still the default ones.</summary>
    internal List<ElementBinding> Chosen
    {
        get
        {
            var before = Before;
            return Map.Bindings.FindAll(binding => before.Count(binding.DoesSame) != Map.Bindings.Count(binding.DoesSame)
                || !before.Exists(old => old.DoesSame(binding) && old.HasSameElement(binding)));
        }
    }

    /// <summary>Whether all bindings are the default ones again.</summary>
    internal bool ChangesNothing => Chosen.Count == 0 && Map.Bindings.Count == Before.Count;

    private List<ElementBinding> Before =>
        DefaultMaps.For(Slot, Device.type, Map.Layout).FirstOrDefault(map => map.Category == Map.Category)?.Bindings ?? [];

    public bool IsFor(PlayerSlot slot, InputController controller) => Slot == slot && Device == InputDevice.For(controller);

    /// <summary>Resets invalid bindings, since the file may have been edited by hand. Returns false if nothing is left.</summary>
    internal bool KeepKnown()
    {
        if (!Enum.IsDefined(Slot) || Device.KnownTo(Slot) is not { } known) return false;
        Device = known;
        PutBack(binding => binding is null || !IsOnDevice(binding) || !IsKnown(binding));

        // A map with a single action may be empty, because another map has taken its key.
        return Map.Bindings.Count > 0 || Before.Count == 1;
    }

    /// <summary>Takes back bindings that the player chose. Default ones stay: they give way by themselves, and come back later.</summary>
    internal void LetGo(Predicate<ElementBinding> which)
    {
        var chosen = Chosen;
        PutBack(binding => chosen.Contains(binding) && which(binding));
    }

    /// <summary>Removes bindings. Actions that have none left get their default ones again.</summary>
    private void PutBack(Predicate<ElementBinding> which)
    {
        if (Map.Bindings.RemoveAll(which) > 0) Map.Bindings.AddRange(Before.FindAll(old => !Map.Bindings.Exists(old.DoesSame)));
    }

    /// <summary>Includes actions without a default button, because players can give them one.</summary>
    private bool IsKnown(ElementBinding binding) =>
        Before.Exists(binding.DoesSame) || Bindable.Of(Slot).Any(action => action.Category == Map.Category && action.Is(binding));

    private bool IsOnDevice(ElementBinding binding) => Device.type == InputDeviceType.Keyboard
        ? binding.Key != KeyCode.None && Enum.IsDefined(binding.Key)
        : Gamepad.TryFind(binding.ElementName, out _);
}
