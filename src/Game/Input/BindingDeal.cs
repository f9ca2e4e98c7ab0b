using Rollendra.Engine.Input;
using Rollendra.Game.Data;

namespace Rollendra.Game.Input;

/// <summary>
/// Shares the keys of a keyboard, or the buttons of a gamepad, among all players who use it, so that none has two meanings. Keys that
/// somebody chose come first; the default keys of the others avoid them.
/// </summary>
internal sealed class BindingDeal
{
    private readonly InputController controller;
    private readonly List<PlayerSlot> players;

    /// <summary>The players who chose this controller themselves, or all if nobody did.</summary>
    private readonly List<PlayerSlot> hosts;
    private readonly List<StoredControllerMap> changes;
    private readonly List<ElementBinding> takenBindings = [];
    private readonly Dictionary<PlayerSlot, ControllerMap[]> dealt = [];

    /// <summary>Further keys for actions that have one already. Players only get them if nobody else needs them.</summary>
    private readonly List<(ControllerMap Map, ElementBinding Binding)> spare = [];

    /// <summary>Deals the keys of a controller to the players who share it.</summary>
    /// <param name="guests">The players who share the controller without having chosen it. Their keys are dealt last.</param>
    public BindingDeal(InputController controller, PlayerSlot[] sharing, PlayerSlot[] guests, IEnumerable<StoredControllerMap> changed)
    {
        this.controller = controller;
        var inOrderOfSlots = sharing.Except([PlayerSlot.None]).Order();
        players = [.. inOrderOfSlots.Except(guests), .. inOrderOfSlots.Intersect(guests)];
        hosts = players.FindAll(slot => !guests.Contains(slot));
        if (hosts.Count == 0) hosts = players;
        changes = [.. changed.Where(map => players.Append(PlayerSlot.None).Any(slot => map.IsFor(slot, controller)))];

        ReserveChosen(hosts.Append(PlayerSlot.None));
        Deal(PlayerSlot.None, "");
        DealTo(hosts);

        // Guests come last, even with keys that they once chose, so that nobody else's keys change because of them.
        ReserveChosen(players);
        DealTo(players);
    }

    public ControllerMap[] MapsOf(PlayerSlot slot) => dealt[slot];

    /// <summary>Reserves the keys that players chose. If two of them chose the same key, the later choice counts.</summary>
    private void ReserveChosen(IEnumerable<PlayerSlot> slots)
    {
        var latestFirst = Enumerable.Reverse(changes).Where(map => slots.Contains(map.Slot));
        foreach (var binding in latestFirst.SelectMany(map => map.ChosenBindings))
            if (!IsTaken(binding)) takenBindings.Add(binding);
    }

    /// <summary>Gives maps to those of these players who have none yet.</summary>
    private void DealTo(List<PlayerSlot> slots)
    {
        // Players who changed keys stay in their part of the keyboard, unless another player has it already. Those who had the whole
        // keyboard come last, because any part suits them.
        var playersWithChanges = slots.Except(dealt.Keys).Where(slot => MovementOf(slot) != null).OrderBy(HadWholeKeyboard);
        foreach (var slot in playersWithChanges)
            if (!IsDealt(DefaultLayout(slot))) Deal(slot, DefaultLayout(slot));

        // Players whose default part of the keyboard is free come first, so that nobody who looks for another part takes it from them.
        var others = slots.Except(dealt.Keys).OrderBy(slot => Disturbance(DefaultLayout(slot)));
        foreach (var slot in others) Deal(slot, LeastDisturbingLayout(slot));

        foreach (var (map, binding) in spare)
            if (!IsTaken(binding)) Give(map, binding);
    }

    /// <summary>Gives a player the maps with the keys that the player chose, and otherwise those of the layout.</summary>
    private void Deal(PlayerSlot slot, string layout)
    {
        var defaultMaps = DefaultMaps.For(slot, controller.Type, layout);
        var wantedMaps = defaultMaps.Select(map => ChangeOf(slot, map.Category) ?? map).ToList();
        dealt[slot] = [.. defaultMaps.Select(map => new ControllerMap { Category = map.Category, Layout = map.Layout })];
        foreach (var (wanted, dealtMap) in wantedMaps.Zip(dealt[slot]))
        {
            // First the keys that this player chose, and the free ones in the player's own part of the keyboard.
            foreach (var binding in wanted.Bindings)
            {
                var isReservedForPlayer = takenBindings.Contains(binding);
                if (isReservedForPlayer || (!IsTaken(binding) && IsInOwnPart(binding))) Give(dealtMap, binding);
            }

            foreach (var missing in wanted.Bindings.Except(dealtMap.Bindings).ToList())
            {
                var hasOtherKey = dealtMap.Bindings.Exists(missing.DoesSame);
                if (hasOtherKey)
                {
                    spare.Add((dealtMap, missing));
                    continue;
                }

                var substitute = InputActions.LeavesLevel(missing.Action) ? null : FindSubstitute(missing, wanted);
                if (substitute != null) Give(dealtMap, substitute);
            }
        }

        bool IsInOwnPart(ElementBinding binding) =>
            IsOnlyHost(slot) || defaultMaps.Any(map => map.Bindings.Exists(binding.HasSameElement));

        // The action's default key if that is free, or else a free key near the lost one.
        ElementBinding? FindSubstitute(ElementBinding lost, ControllerMap wanted)
        {
            var defaultKeys = defaultMaps.SelectMany(map => map.Bindings).Concat(wanted.Bindings).Where(lost.DoesSame);
            var nearbyKeys = DefaultMaps.Beside(lost).Where(other => !wantedMaps.Exists(map => map.Bindings.Exists(other.HasSameElement)));
            return defaultKeys.Concat(nearbyKeys).FirstOrDefault(other => !IsTaken(other));
        }
    }

    private void Give(ControllerMap map, ElementBinding binding)
    {
        map.Bindings.Add(binding);
        if (!InputActions.WorksMenus(binding.Action)) takenBindings.Add(binding);
    }

    /// <summary>Keys that operate the menus are never taken, since they may do something else in a race.</summary>
    private bool IsTaken(ElementBinding binding) =>
        !InputActions.WorksMenus(binding.Action) && takenBindings.Exists(binding.HasSameElement);

    private ControllerMap? MovementOf(PlayerSlot slot) => ChangeOf(slot, DefaultMaps.Movement);

    private bool HadWholeKeyboard(PlayerSlot slot) => MovementOf(slot)?.Layout == DefaultMaps.SharedByNobody;

    private ControllerMap? ChangeOf(PlayerSlot slot, string category) =>
        changes.Find(changed => changed.IsFor(slot, controller) && changed.Map.Category == category)?.Map;

    /// <summary>
    /// The whole keyboard for the only player who chose it. For others, the part where they changed keys, or else the one that belongs to
    /// their place among the players.
    /// </summary>
    private string DefaultLayout(PlayerSlot slot)
    {
        if (IsOnlyHost(slot)) return DefaultMaps.SharedByNobody;
        var changedLayout = MovementOf(slot)?.Layout;
        var layouts = DefaultMaps.SharedLayouts;
        return changedLayout != null && layouts.Contains(changedLayout) ? changedLayout : layouts[players.IndexOf(slot)];
    }

    private bool IsOnlyHost(PlayerSlot slot) => hosts.TrueForAll(host => host == slot);

    private string LeastDisturbingLayout(PlayerSlot slot)
    {
        var defaultLayout = DefaultLayout(slot);
        return IsOnlyHost(slot) ? defaultLayout : DefaultMaps.SpareLayouts.Prepend(defaultLayout).MinBy(Disturbance)!;
    }

    /// <summary>Compares parts of names, because the layout "Arrows and WASD" contains both "Arrows" and "WASD".</summary>
    private bool IsDealt(string layout) => dealt.Values.Any(maps => maps.Any(map => map.Layout.Contains(layout, StringComparison.Ordinal)));

    /// <summary>What a layout would take from other players: 0 nothing, 1 spare keys, 2 keys that they need, 3 their own part.</summary>
    private int Disturbance(string layout)
    {
        if (IsDealt(layout)) return 3;

        // The default keys are the same for all players.
        var keys = DefaultMaps.For(PlayerSlot.P1, controller.Type, layout).First().Bindings;
        if (keys.Exists(IsTaken)) return 2;
        return keys.Exists(key => spare.Exists(other => key.HasSameElement(other.Binding))) ? 1 : 0;
    }
}
