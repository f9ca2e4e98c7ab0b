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
    private readonly List<ElementBinding> taken = [];
    private readonly Dictionary<PlayerSlot, ControllerMap[]> dealt = [];

    /// <summary>Further keys for actions that have one already. Players only get them if nobody else needs them.</summary>
    private readonly List<(ControllerMap Map, ElementBinding Binding)> spare = [];

    /// <param name="guests">Those of the players who didn't choose the controller: their keys are dealt last.</param>
    public BindingDeal(InputController controller, PlayerSlot[] sharing, PlayerSlot[] guests, IEnumerable<StoredControllerMap> changed)
    {
        this.controller = controller;
        players = [.. sharing.Except([PlayerSlot.None]).Order().OrderBy(guests.Contains)];
        hosts = players.FindAll(slot => !guests.Contains(slot));
        if (hosts.Count == 0) hosts = players;
        changes = [.. changed.Where(map => players.Append(PlayerSlot.None).Any(slot => map.IsFor(slot, controller)))];

        TakeChosen(hosts.Append(PlayerSlot.None));
        Deal(PlayerSlot.None, "");
        DealTo(hosts);

        // Guests come last, even with keys that they once chose, so that nobody else's keys change because of them.
        TakeChosen(players);
        DealTo(players);
    }

    public ControllerMap[] MapsOf(PlayerSlot slot) => dealt[slot];

    /// <summary>Reserves the keys that players chose. If two of them chose the same key, the later choice counts.</summary>
    private void TakeChosen(IEnumerable<PlayerSlot> some)
    {
        foreach (var binding in Enumerable.Reverse(changes).Where(map => some.Contains(map.Slot)).SelectMany(map => map.Chosen))
            if (!IsTaken(binding)) taken.Add(binding);
    }

    private void DealTo(List<PlayerSlot> some)
    {
        // Players who changed keys stay in their part of the keyboard, unless another player has it already. Those who had the whole
        // keyboard come last, because any part suits them.
        foreach (var slot in some.Except(dealt.Keys).Where(slot => MovementOf(slot) != null).OrderBy(HasTwoParts))
            if (!IsDealt(UsualLayout(slot))) Deal(slot, UsualLayout(slot));

        // Players whose usual part is free come first, so that nobody who looks for another part takes it from them.
        foreach (var slot in some.Except(dealt.Keys).OrderBy(slot => Disturbance(UsualLayout(slot)))) Deal(slot, FreeLayout(slot));

        foreach (var (map, binding) in spare)
            if (!IsTaken(binding)) Give(map, binding);
    }

    private void Deal(PlayerSlot slot, string layout)
    {
        var usual = DefaultMaps.For(slot, controller.Type, layout);
        var wanted = usual.Select(map => ChangeOf(slot, map.Category) ?? map).ToList();
        dealt[slot] = [.. usual.Select(map => new ControllerMap { Category = map.Category, Layout = map.Layout })];
        foreach (var (map, got) in wanted.Zip(dealt[slot]))
        {
            // First the keys that this player chose, and the free ones in his own part of the keyboard.
            foreach (var binding in map.Bindings)
                if (taken.Contains(binding) || !(IsTaken(binding) || IsOutside(binding))) Give(got, binding);

            foreach (var other in map.Bindings.Except(got.Bindings).ToList())
            {
                if (got.Bindings.Exists(other.DoesSame)) spare.Add((got, other));
                else if (!InputActions.LeavesLevel(other.Action) && Replace(other, map) is { } substitute) Give(got, substitute);
            }
        }

        bool IsOutside(ElementBinding binding) => !HasItAll(slot) && !usual.Any(map => map.Bindings.Exists(binding.HasSameElement));

        // The action's usual key if that is free, or else a free key near the lost one.
        ElementBinding? Replace(ElementBinding lost, ControllerMap map) =>
            usual.SelectMany(own => own.Bindings).Concat(map.Bindings).Where(lost.DoesSame)
                .Concat(DefaultMaps.Beside(lost).Where(other => !wanted.Exists(own => own.Bindings.Exists(other.HasSameElement))))
                .FirstOrDefault(other => !IsTaken(other));
    }

    private void Give(ControllerMap map, ElementBinding binding)
    {
        map.Bindings.Add(binding);
        if (!InputActions.WorksMenus(binding.Action)) taken.Add(binding);
    }

    private bool IsTaken(ElementBinding binding) => !InputActions.WorksMenus(binding.Action) && taken.Exists(binding.HasSameElement);

    private ControllerMap? MovementOf(PlayerSlot slot) => ChangeOf(slot, DefaultMaps.Movement);

    private bool HasTwoParts(PlayerSlot slot) => MovementOf(slot)?.Layout == DefaultMaps.SharedByNobody;

    private ControllerMap? ChangeOf(PlayerSlot slot, string category) =>
        changes.Find(changed => changed.IsFor(slot, controller) && changed.Map.Category == category)?.Map;

    /// <summary>The whole keyboard for the only player who chose it; for others the part where they changed keys, or the next.</summary>
    private string UsualLayout(PlayerSlot slot)
    {
        if (HasItAll(slot)) return DefaultMaps.SharedByNobody;
        var changed = MovementOf(slot)?.Layout;
        return DefaultMaps.SharedLayouts.FirstOrDefault(layout => layout == changed, DefaultMaps.SharedLayouts[players.IndexOf(slot)]);
    }

    private bool HasItAll(PlayerSlot slot) => hosts.TrueForAll(host => host == slot);

    private string FreeLayout(PlayerSlot slot)
    {
        var usual = UsualLayout(slot);
        return HasItAll(slot) ? usual : DefaultMaps.SpareLayouts.Prepend(usual).MinBy(Disturbance)!;
    }

    /// <summary>Compares parts of names, because the layout "Arrows and WASD" contains both "Arrows" and "WASD".</summary>
    private bool IsDealt(string layout) => dealt.Values.Any(maps => maps.Any(map => map.Layout.Contains(layout, StringComparison.Ordinal)));

    /// <summary>What a layout would take from other players: 0 nothing, 1 spare keys, 2 keys that they need, 3 their own part.</summary>
    private int Disturbance(string layout)
    {
        if (IsDealt(layout)) return 3;
        var keys = DefaultMaps.For(PlayerSlot.P1, controller.Type, layout).First().Bindings;
        if (keys.Exists(IsTaken)) return 2;
        return keys.Exists(key => spare.Exists(other => key.HasSameElement(other.Binding))) ? 1 : 0;
    }
}
