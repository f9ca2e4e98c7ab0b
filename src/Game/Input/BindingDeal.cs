using Rollendra.Engine.Input;
using Rollendra.Game.Data;

namespace Rollendra.Game.Input;

/// <summary>
/// Assigns the keys of a keyboard, or the buttons of a gamepad, to the players who share it, so that no key has two meanings. Keys that a
/// player chose are assigned first. The default keys of the other players avoid them.
/// </summary>
internal sealed class BindingDeal
{
    /// <summary>The slot of the system player, who has the actions that work for everybody, such as pausing.</summary>
    private const PlayerSlot SystemSlot = PlayerSlot.None;

    private readonly InputController controller;
    private readonly List<PlayerSlot> players;

    /// <summary>The players who chose this controller themselves, or all players if nobody did.</summary>
    private readonly List<PlayerSlot> owners;
    private readonly List<StoredControllerMap> changedMaps;

    /// <summary>The bindings in use, and those that are reserved for the players who chose them.</summary>
    private readonly List<ElementBinding> takenBindings = [];
    private readonly Dictionary<PlayerSlot, ControllerMap[]> assignedMaps = [];

    /// <summary>Further keys for actions that already have one. They are only assigned if nobody else needs them.</summary>
    private readonly List<(ControllerMap Map, ElementBinding Binding)> extraBindings = [];

    /// <summary>
    /// What a keyboard layout would take from other players. The order matters, because the layout with the lowest value is chosen.
    /// </summary>
    private enum Conflict { None, ExtraKeys, NeededKeys, WholeLayout }

    /// <param name="sharing">All players who use the controller.</param>
    /// <param name="guests">Those of them who got the controller automatically, without choosing it.</param>
    public BindingDeal(InputController controller, PlayerSlot[] sharing, PlayerSlot[] guests, IEnumerable<StoredControllerMap> changed)
    {
        this.controller = controller;
        var inOrderOfSlots = sharing.Except([SystemSlot]).Order();
        players = [.. inOrderOfSlots.Except(guests), .. inOrderOfSlots.Intersect(guests)];
        owners = players.FindAll(slot => !guests.Contains(slot));
        if (owners.Count == 0) owners = players;
        changedMaps = [.. changed.Where(map => players.Append(SystemSlot).Any(slot => map.IsFor(slot, controller)))];

        ReserveChosenKeys(owners.Append(SystemSlot));

        // The keys of the system player don't depend on a keyboard layout.
        Assign(SystemSlot, layout: "");
        AssignTo(owners);

        // Now assign what is left to the guests. They come last, even with keys that they once chose themselves, so that their joining
        // never changes the keys of the owners. Those already have their maps and keep them.
        ReserveChosenKeys(players);
        AssignTo(players);
    }

    public ControllerMap[] MapsOf(PlayerSlot slot) => assignedMaps[slot];

    /// <summary>Reserves the keys that these players chose. If two of them chose the same key, the later choice wins.</summary>
    private void ReserveChosenKeys(IEnumerable<PlayerSlot> slots)
    {
        var latestFirst = Enumerable.Reverse(changedMaps).Where(map => slots.Contains(map.Slot));
        foreach (var binding in latestFirst.SelectMany(map => map.ChosenBindings))
            if (!IsTaken(binding)) takenBindings.Add(binding);
    }

    /// <summary>Assigns maps to those of these players who have none yet.</summary>
    private void AssignTo(List<PlayerSlot> slots)
    {
        // Players who changed keys keep their layout, unless another player already has it. Those whose layout was the whole keyboard come
        // last, because they can use any part of it.
        var playersWithChanges = slots.Except(assignedMaps.Keys).Where(slot => ChangedMovement(slot) != null).OrderBy(HadWholeKeyboard);
        foreach (var slot in playersWithChanges)
            if (!IsAssigned(DefaultLayout(slot))) Assign(slot, DefaultLayout(slot));

        // Players whose default layout is free come first. Otherwise somebody who needs a substitute could take it from them.
        var others = slots.Except(assignedMaps.Keys).OrderBy(slot => ConflictOf(DefaultLayout(slot)));
        foreach (var slot in others) Assign(slot, BestLayout(slot));

        // Now that all of them have the keys they need, hand out the extra ones that are still free.
        foreach (var (map, binding) in extraBindings)
            if (!IsTaken(binding)) AddBinding(map, binding);
    }

    /// <summary>Assigns the player's changed maps, and the layout's default maps for categories without changes.</summary>
    private void Assign(PlayerSlot slot, string layout)
    {
        var defaultMaps = DefaultMaps.For(slot, controller.Type, layout);
        var wantedMaps = defaultMaps.Select(map => FindChangedMap(slot, map.Category) ?? map).ToList();

        // The assigned maps start empty. Each wanted binding is added if the player can have it, and otherwise replaced if necessary.
        assignedMaps[slot] = [.. defaultMaps.Select(map => new ControllerMap { Category = map.Category, Layout = map.Layout })];
        foreach (var (wanted, assigned) in wantedMaps.Zip(assignedMaps[slot]))
        {
            foreach (var binding in wanted.Bindings)
            {
                // Compare references: another player may have reserved the same key with a binding of their own.
                var isReservedForPlayer = takenBindings.Exists(taken => ReferenceEquals(taken, binding));
                if (isReservedForPlayer || (!IsTaken(binding) && IsInOwnLayout(binding))) AddBinding(assigned, binding);
            }

            foreach (var missing in wanted.Bindings.Except(assigned.Bindings).ToList())
            {
                var hasOtherKey = assigned.Bindings.Exists(missing.DoesSame);
                if (hasOtherKey)
                {
                    extraBindings.Add((assigned, missing));
                    continue;
                }

                // Nobody should leave the level by pressing a key that they didn't expect.
                var substitute = InputActions.LeavesLevel(missing.Action) ? null : FindSubstitute(missing, wanted);
                if (substitute != null) AddBinding(assigned, substitute);
            }
        }

        bool IsInOwnLayout(ElementBinding binding) =>
            IsOnlyOwner(slot) || defaultMaps.Any(map => map.Bindings.Exists(binding.HasSameElement));

        // Returns the action's default key if it is free, or else the nearest free key.
        ElementBinding? FindSubstitute(ElementBinding missing, ControllerMap wanted)
        {
            var defaultKeys = defaultMaps.SelectMany(map => map.Bindings).Concat(wanted.Bindings).Where(missing.DoesSame);
            var nearbyKeys = DefaultMaps.SubstitutesFor(missing)
                .Where(other => !wantedMaps.Exists(map => map.Bindings.Exists(other.HasSameElement)));
            return defaultKeys.Concat(nearbyKeys).FirstOrDefault(other => !IsTaken(other));
        }
    }

    private void AddBinding(ControllerMap map, ElementBinding binding)
    {
        map.Bindings.Add(binding);
        if (!InputActions.IsMenuAction(binding.Action)) takenBindings.Add(binding);
    }

    /// <summary>Whether another action has the key. Menu actions can use any key, because they only work in menus.</summary>
    private bool IsTaken(ElementBinding binding) =>
        !InputActions.IsMenuAction(binding.Action) && takenBindings.Exists(binding.HasSameElement);

    private ControllerMap? ChangedMovement(PlayerSlot slot) => FindChangedMap(slot, DefaultMaps.Movement);

    private bool HadWholeKeyboard(PlayerSlot slot) => ChangedMovement(slot)?.Layout == DefaultMaps.WholeKeyboard;

    private ControllerMap? FindChangedMap(PlayerSlot slot, string category) =>
        changedMaps.Find(changed => changed.IsFor(slot, controller) && changed.Map.Category == category)?.Map;

    /// <summary>
    /// Returns the whole keyboard for a single owner. Other players get the layout in which they changed keys, or else the one for their
    /// position in <see cref="players"/>.
    /// </summary>
    private string DefaultLayout(PlayerSlot slot)
    {
        if (IsOnlyOwner(slot)) return DefaultMaps.WholeKeyboard;
        var changedLayout = ChangedMovement(slot)?.Layout;
        var layouts = DefaultMaps.SharedLayouts;
        return changedLayout != null && layouts.Contains(changedLayout) ? changedLayout : layouts[players.IndexOf(slot)];
    }

    private bool IsOnlyOwner(PlayerSlot slot) => owners.TrueForAll(owner => owner == slot);

    /// <summary>Returns the default layout, or a fallback that causes less conflict.</summary>
    private string BestLayout(PlayerSlot slot)
    {
        var defaultLayout = DefaultLayout(slot);
        return IsOnlyOwner(slot) ? defaultLayout : DefaultMaps.FallbackLayouts.Prepend(defaultLayout).MinBy(ConflictOf)!;
    }

    /// <summary>Compares parts of names, because the layout "Arrows and WASD" contains both "Arrows" and "WASD".</summary>
    private bool IsAssigned(string layout) =>
        assignedMaps.Values.Any(maps => maps.Any(map => map.Layout.Contains(layout, StringComparison.Ordinal)));

    private Conflict ConflictOf(string layout)
    {
        if (IsAssigned(layout)) return Conflict.WholeLayout;

        // Only compare the steering keys, which are in the first map. They are the same for all players.
        var steeringKeys = DefaultMaps.For(PlayerSlot.P1, controller.Type, layout).First().Bindings;
        if (steeringKeys.Exists(IsTaken)) return Conflict.NeededKeys;
        var takesExtraKeys = steeringKeys.Exists(key => extraBindings.Exists(other => key.HasSameElement(other.Binding)));
        return takesExtraKeys ? Conflict.ExtraKeys : Conflict.None;
    }
}
