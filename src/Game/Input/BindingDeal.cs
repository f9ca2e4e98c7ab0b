using Rollendra.Engine.Input;
using Rollendra.Game.Data;

namespace Rollendra.Game.Input;

/// <summary>
/// Deals the keys of a keyboard, or the buttons of a gamepad, to all who play with it, so that none does two things: first what somebody
/// chose, then the rest, which keeps clear of all that is taken already.
/// </summary>
internal sealed class BindingDeal
{
    private readonly InputController controller;
    private readonly List<PlayerSlot> players;

    /// <summary>Those who chose it, or all if none did.</summary>
    private readonly List<PlayerSlot> hosts;
    private readonly List<StoredControllerMap> changes;
    private readonly List<ElementBinding> taken = [];
    private readonly Dictionary<PlayerSlot, ControllerMap[]> dealt = [];

    /// <summary>Second keys of players who chose theirs while they had the keyboard alone: friends who need them go first.</summary>
    private readonly List<(ControllerMap Map, ElementBinding Binding)> spare = [];

    /// <param name="guests">Those of them who didn't choose it: they come last.</param>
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

        // Also what a guest once chose gives way: nobody else's keys change because of him.
        TakeChosen(players);
        DealTo(players);
    }

    public ControllerMap[] MapsOf(PlayerSlot slot) => dealt[slot];

    /// <summary>Of two who chose the same key the later one has it.</summary>
    private void TakeChosen(IEnumerable<PlayerSlot> some)
    {
        foreach (var binding in Enumerable.Reverse(changes).Where(map => some.Contains(map.Slot)).SelectMany(map => map.Chosen))
            if (!IsTaken(binding)) taken.Add(binding);
    }

    private void DealTo(List<PlayerSlot> some)
    {
        // Who changed keys in a part of the keyboard stays there, unless a friend has it already. Who had it all fits anywhere.
        foreach (var slot in some.Except(dealt.Keys).Where(slot => MovementOf(slot) != null).OrderBy(HasTwoParts))
            if (!IsDealt(UsualLayout(slot))) Deal(slot, UsualLayout(slot));

        // Nobody gets other keys because somebody else's were taken.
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
            // Where he has two keys for a direction, the one in his own part comes first.
            foreach (var binding in map.Bindings)
                if (taken.Contains(binding) || !(IsTaken(binding) || IsOutside(binding))) Give(got, binding);

            foreach (var other in map.Bindings.Except(got.Bindings).ToList())
            {
                if (got.Bindings.Exists(other.DoesSame)) spare.Add((got, other));
                else if (!InputActions.LeavesLevel(other.Action) && Replace(other, map) is { } substitute) Give(got, substitute);
            }
        }

        bool IsOutside(ElementBinding binding) => !HasItAll(slot) && !usual.Any(map => map.Bindings.Exists(binding.HasSameElement));

        // The usual key of the action, if it had another, or else one that lies beside the lost one.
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

    /// <summary>Who alone chose the keyboard may use all of it; others get a part each, or stay in the one that they changed.</summary>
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

    /// <summary>The layout of the whole keyboard bears the names of both its parts.</summary>
    private bool IsDealt(string layout) => dealt.Values.Any(maps => maps.Any(map => map.Layout.Contains(layout, StringComparison.Ordinal)));

    /// <summary>0 for a free part of the keyboard, 1 where somebody has keys to spare, 2 where he needs them, 3 where he lives.</summary>
    private int Disturbance(string layout)
    {
        if (IsDealt(layout)) return 3;
        var keys = DefaultMaps.For(PlayerSlot.P1, controller.Type, layout).First().Bindings;
        if (keys.Exists(IsTaken)) return 2;
        return keys.Exists(key => spare.Exists(other => key.HasSameElement(other.Binding))) ? 1 : 0;
    }
}
