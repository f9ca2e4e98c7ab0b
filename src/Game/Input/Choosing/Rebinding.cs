using Rollendra.Engine.Input;
using Rollendra.Game.Data;

namespace Rollendra.Game.Input;

/// <summary>The keys or buttons of one device for one player. Changes take effect and are saved at once.</summary>
/// <param name="slot"><see cref="PlayerSlot.None"/> for the actions that work for everybody, such as a pause.</param>
public sealed class Rebinding(PlayerSlot slot, InputController controller)
{
    private static readonly ElementBinding escape = new() { Key = KeyCode.Escape };

    private static readonly KeyCode[] menuKeys =
        [KeyCode.Enter, KeyCode.NumpadEnter, KeyCode.Tab, KeyCode.UpArrow, KeyCode.DownArrow, KeyCode.LeftArrow, KeyCode.RightArrow];

    public InputController Controller => controller;

    public PlayerSlot Slot => slot;

    public IReadOnlyList<Bindable> Actions => Bindable.Of(slot);

    public bool IsChanged => AllStoredMaps.Exists(stored => stored.IsFor(slot, controller));

    private static List<StoredControllerMap> AllStoredMaps => Context.Settings.ControllerMaps;

    /// <summary>
    /// The maps from which a change starts. These are the player's stored maps, because they also contain the keys that only give way to
    /// another player for now. A stored map isn't used if it has a single key, or if it is for another part of the keyboard than the player
    /// has today.
    /// </summary>
    private ControllerMap[] MapsToChange
    {
        get
        {
            var mapsToday = slot == PlayerSlot.None ? DefaultMaps.For(slot, controller.Type, "") : PlayerControls.MapsOf(slot, controller);
            return Array.ConvertAll(mapsToday, today => FindStored(today) ?? today);

            ControllerMap? FindStored(ControllerMap today) => OwnStoredMaps.Select(stored => stored.Map).FirstOrDefault(map =>
                map.Category == today.Category && map.Bindings.Count > 1 && IsSamePart(map.Layout, today.Layout));

            // The whole keyboard contains every other part.
            static bool IsSamePart(string layout, string today) =>
                layout == today || layout == DefaultMaps.SharedByNobody || today == DefaultMaps.SharedByNobody;
        }
    }

    private IEnumerable<StoredControllerMap> OwnStoredMaps => AllStoredMaps.Where(stored => stored.IsFor(slot, controller));

    private IEnumerable<ElementBinding> Bindings => PlayerControls.MapsOf(slot, controller).SelectMany(map => map.Bindings);

    public IEnumerable<ElementBinding> ElementsOf(Bindable action) => Bindings.Where(action.Matches);

    /// <summary>Keys that operate the menus can't also pause or restart; otherwise no page could be used any more.</summary>
    public bool Accepts(ElementBinding element) => slot != PlayerSlot.None
        ? PlayerControls.MayChoose(slot, controller, element)
        : !menuKeys.Contains(element.Key) && Bindings.Where(element.HasSameElement).All(IsListed);

    /// <summary>Binds the action to this element alone. Other actions and other players lose the element.</summary>
    public void Bind(Bindable action, ElementBinding element)
    {
        var workingBindings = Bindings.ToList();

        // Gives up the keys that another player chose later. This map is about to become the latest, and would take them back.
        foreach (var stored in OwnStoredMaps) stored.RemoveChosen(binding => !Works(binding));

        foreach (var map in MapsToChange)
        {
            var isMapOfAction = map.Category == action.Category;
            var index = map.Bindings.FindIndex(action.Matches);
            var removed = map.Bindings.RemoveAll(binding => action.Matches(binding) || (element.HasSameElement(binding) && Works(binding)));

            // The new binding takes the place of the action's first one. If there was none, it comes first.
            if (isMapOfAction) map.Bindings.Insert(Math.Clamp(index, 0, map.Bindings.Count), action.BoundTo(element));
            if (isMapOfAction || removed > 0) Store(map);
        }

        TakeFromOthers(element);

        // All are found before any is removed, because each depends on the others.
        foreach (var needless in AllStoredMaps.FindAll(IsNeedless)) AllStoredMaps.Remove(needless);
        InputSettingsManager.ApplyAndSave();

        // False if the key had to give way to another player's. The action has a substitute then.
        bool Works(ElementBinding binding) => workingBindings.Exists(other => other.DoesSame(binding) && other.HasSameElement(binding));
    }

    public void Reset()
    {
        AllStoredMaps.RemoveAll(stored => stored.IsFor(slot, controller));
        InputSettingsManager.ApplyAndSave();
    }

    /// <summary>Takes the element only from players who take part now. What the others chose counts again when they are back.</summary>
    private void TakeFromOthers(ElementBinding element)
    {
        var others = PlayerControls.OthersWith(slot, controller).ToList();
        foreach (var stored in AllStoredMaps.Where(stored => others.Exists(other => stored.IsFor(other, controller))))
            stored.RemoveChosen(element.HasSameElement);
    }

    /// <summary>Whether the map has no changes left, and the player would get the same part of the keyboard without it.</summary>
    private bool IsNeedless(StoredControllerMap stored)
    {
        if (!stored.ChangesNothing) return false;
        var mapsWithoutIt = PlayerControls.MapsOf(stored.Slot, controller, AllStoredMaps.Where(other => other != stored));
        return mapsWithoutIt.Any(map => (map.Category, map.Layout) == (stored.Map.Category, stored.Map.Layout));
    }

    private bool IsListed(ElementBinding binding) => Actions.Any(action => action.Matches(binding));

    /// <summary>Stores a changed map in place of the earlier one of its category.</summary>
    private void Store(ControllerMap map)
    {
        // There is always a key for the pause; otherwise players could be locked in a full-screen game.
        var pause = Actions.FirstOrDefault(action => action.Action == InputActions.Pause);
        if (pause != null && controller is KeyboardController && !map.Bindings.Exists(pause.Matches))
            map.Bindings.Add(pause.BoundTo(escape));

        AllStoredMaps.RemoveAll(stored => stored.IsFor(slot, controller) && stored.Map.Category == map.Category);
        AllStoredMaps.Add(new StoredControllerMap { Slot = slot, Device = InputDevice.For(controller), Map = map });
    }
}
