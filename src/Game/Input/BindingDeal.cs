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
    private readonly List<StoredControllerMap> changes;
    private readonly List<ElementBinding> taken = [];
    private readonly Dictionary<PlayerSlot, ControllerMap[]> dealt = [];

    /// <summary>Somebody found no whole part of the keyboard. Then all keep one key for a direction, the one in their own part.</summary>
    private bool isCramped;

    public BindingDeal(InputController controller, IEnumerable<PlayerSlot> players, IEnumerable<StoredControllerMap> changed)
    {
        this.controller = controller;
        this.players = [.. players.Except([PlayerSlot.None]).Order()];
        changes = [.. changed.Where(map => this.players.Append(PlayerSlot.None).Any(slot => map.IsFor(slot, controller)))];

        DealAll();
        if (isCramped) DealAll();
    }

    public ControllerMap[] MapsOf(PlayerSlot slot) => dealt[slot];

    private void DealAll()
    {
        taken.Clear();
        dealt.Clear();

        // Of two who chose the same key the later one has it.
        foreach (var binding in Enumerable.Reverse(changes).SelectMany(map => map.Chosen))
            if (!IsTaken(binding)) taken.Add(binding);

        Deal(PlayerSlot.None, "");

        // Who changed his keys while he had the keyboard alone has the most of them, and can spare some. Else the latest change counts.
        foreach (var slot in players.Where(slot => MovementOf(slot) != null).OrderBy(HasTwoParts)
            .ThenByDescending(slot => changes.FindIndex(changed => changed.Map == MovementOf(slot)))) Deal(slot, UsualLayout(slot));

        // Nobody gets other keys because somebody else's were taken.
        foreach (var slot in players.Except(dealt.Keys).OrderBy(slot => !IsFree(UsualLayout(slot)))) Deal(slot, FreeLayout(slot));
    }

    private void Deal(PlayerSlot slot, string layout)
    {
        var usual = DefaultMaps.For(slot, controller.Type, layout);
        var wanted = usual.Select(map => ChangeOf(slot, map.Category) ?? map).ToList();
        dealt[slot] = [.. usual.Select(map => new ControllerMap { Category = map.Category, Layout = map.Layout })];
        foreach (var (map, got) in wanted.Zip(dealt[slot]))
        {
            foreach (var binding in map.Bindings)
                if (MayHave(binding) && !IsSpare(binding, map)) Give(got, binding);
            foreach (var lost in map.Bindings.Except(got.Bindings).ToList())
            {
                if (InputActions.LeavesLevel(lost.Action) || got.Bindings.Exists(lost.DoesSame) || Replace(lost) is not { } other) continue;
                Give(got, other);
                isCramped |= map.Category == DefaultMaps.Movement && !IsUsual(other);
            }
        }

        bool IsSpare(ElementBinding binding, ControllerMap map) => isCramped && !taken.Contains(binding)
            && !IsUsual(binding) && map.Bindings.Exists(other => other.DoesSame(binding) && IsUsual(other) && MayHave(other));

        bool IsUsual(ElementBinding binding) => usual.Any(map => map.Bindings.Exists(binding.HasSameElement));

        // The usual key of the action, if it had another, or else one that lies beside the lost one.
        ElementBinding? Replace(ElementBinding lost) =>
            usual.SelectMany(map => map.Bindings).Where(lost.DoesSame)
                .Concat(DefaultMaps.Beside(lost).Where(other => !wanted.Exists(map => map.Bindings.Exists(other.HasSameElement))))
                .FirstOrDefault(other => !IsTaken(other));
    }

    private void Give(ControllerMap map, ElementBinding binding)
    {
        map.Bindings.Add(binding);
        if (!InputActions.WorksMenus(binding.Action)) taken.Add(binding);
    }

    private bool MayHave(ElementBinding binding) =>
        InputActions.WorksMenus(binding.Action) || taken.Contains(binding) || !IsTaken(binding);

    private bool IsTaken(ElementBinding binding) => taken.Exists(binding.HasSameElement);

    private ControllerMap? MovementOf(PlayerSlot slot) => ChangeOf(slot, DefaultMaps.Movement);

    private bool HasTwoParts(PlayerSlot slot) => MovementOf(slot)?.Layout == DefaultMaps.SharedByNobody;

    private ControllerMap? ChangeOf(PlayerSlot slot, string category) =>
        changes.Find(changed => changed.IsFor(slot, controller) && changed.Map.Category == category)?.Map;

    /// <summary>Who has the keyboard alone may use all of it; others get a part each, or stay in the one that they changed.</summary>
    private string UsualLayout(PlayerSlot slot)
    {
        if (players.Count < 2) return DefaultMaps.SharedByNobody;
        var changed = MovementOf(slot)?.Layout;
        return DefaultMaps.SharedLayouts.FirstOrDefault(layout => layout == changed, DefaultMaps.SharedLayouts[players.IndexOf(slot)]);
    }

    private string FreeLayout(PlayerSlot slot)
    {
        var usual = UsualLayout(slot);
        return players.Count < 2 || IsFree(usual) ? usual : DefaultMaps.SpareLayouts.FirstOrDefault(IsFree, usual);
    }

    private bool IsFree(string layout) =>
        !DefaultMaps.For(PlayerSlot.P1, controller.Type, layout).First().Bindings.Exists(IsTaken);
}
