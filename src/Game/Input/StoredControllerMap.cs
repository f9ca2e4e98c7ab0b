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

    /// <summary>The keys of all that the player changed; the rest is as he found it.</summary>
    internal List<ElementBinding> Chosen
    {
        get
        {
            var before = Before;
            return Map.Bindings.FindAll(binding => before.Count(binding.DoesSame) != Map.Bindings.Count(binding.DoesSame)
                || !before.Exists(old => old.DoesSame(binding) && old.HasSameElement(binding)));
        }
    }

    /// <summary>Everything was put back in its place.</summary>
    internal bool ChangesNothing => Chosen.Count == 0 && Map.Bindings.Count == Before.Count;

    private List<ElementBinding> Before =>
        DefaultMaps.For(Slot, Device.type, Map.Layout).FirstOrDefault(map => map.Category == Map.Category)?.Bindings ?? [];

    public bool IsFor(PlayerSlot slot, InputController controller) => Slot == slot && Device == InputDevice.For(controller);

    /// <summary>For files edited by hand: a binding that makes no sense is as it was before. False when nothing is left.</summary>
    internal bool KeepKnown()
    {
        if (!Enum.IsDefined(Slot) || Device.KnownTo(Slot) is not { } known) return false;
        Device = known;
        PutBack(binding => binding is null || !IsOnDevice(binding) || !IsKnown(binding));

        // A single action may have lost its key to another map.
        return Map.Bindings.Count > 0 || Before.Count == 1;
    }

    /// <summary>Takes back choices. What the player only found there gives way by itself, and comes back.</summary>
    internal void LetGo(Predicate<ElementBinding> which)
    {
        var chosen = Chosen;
        PutBack(binding => chosen.Contains(binding) && which(binding));
    }

    /// <summary>Actions that have nothing left then are where they were before.</summary>
    private void PutBack(Predicate<ElementBinding> which)
    {
        if (Map.Bindings.RemoveAll(which) > 0) Map.Bindings.AddRange(Before.FindAll(old => !Map.Bindings.Exists(old.DoesSame)));
    }

    /// <summary>Some actions have no button until a player gives them one.</summary>
    private bool IsKnown(ElementBinding binding) =>
        Before.Exists(binding.DoesSame) || Bindable.Of(Slot).Any(action => action.Category == Map.Category && action.Is(binding));

    private bool IsOnDevice(ElementBinding binding) => Device.type == InputDeviceType.Keyboard
        ? binding.Key != KeyCode.None && Enum.IsDefined(binding.Key)
        : Gamepad.TryFind(binding.ElementName, out _);
}
