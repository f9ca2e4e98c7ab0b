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
    /// The maps that a change starts from. These are the player's stored maps, if they are for the current keyboard layout. Unlike the
    /// current maps, they also contain keys that have no effect while another player uses them.
    /// </summary>
    private ControllerMap[] BaseMaps
    {
        get
        {
            var currentMaps = slot == PlayerSlot.None
                ? DefaultMaps.For(slot, controller.Type, keyboardLayout: "")
                : PlayerControls.MapsOf(slot, controller);
            return Array.ConvertAll(currentMaps, current => FindStored(current) ?? current);

            // The stored map is only needed to preserve its other keys. If it has just one, use the current map.
            ControllerMap? FindStored(ControllerMap current) => OwnStoredMaps.Select(stored => stored.Map).FirstOrDefault(map =>
                map.Category == current.Category && map.Bindings.Count > 1 && IsSameLayout(map.Layout, current.Layout));

            // The whole keyboard contains all other layouts.
            static bool IsSameLayout(string a, string b) => a == b || a == DefaultMaps.WholeKeyboard || b == DefaultMaps.WholeKeyboard;
        }
    }

    private IEnumerable<StoredControllerMap> OwnStoredMaps => AllStoredMaps.Where(stored => stored.IsFor(slot, controller));

    private IEnumerable<ElementBinding> Bindings => PlayerControls.MapsOf(slot, controller).SelectMany(map => map.Bindings);

    public IEnumerable<ElementBinding> ElementsOf(Bindable action) => Bindings.Where(action.Matches);

    /// <summary>Keys that menus need can't also pause or restart. Otherwise the menus couldn't be used any more.</summary>
    public bool Accepts(ElementBinding element) => slot != PlayerSlot.None
        ? PlayerControls.MayChoose(slot, controller, element)
        : !menuKeys.Contains(element.Key) && Bindings.Where(element.HasSameElement).All(IsListed);

    /// <summary>Binds the action to this key or button, and removes it from other actions and other players.</summary>
    public void Bind(Bindable action, ElementBinding element)
    {
        var currentBindings = Bindings.ToList();

        // Remove chosen keys that this player has lost to others. Otherwise this change, being the latest choice, would take them back.
        foreach (var stored in OwnStoredMaps) stored.RemoveChosen(binding => !IsActive(binding));

        foreach (var map in BaseMaps)
        {
            var isMapOfAction = map.Category == action.Category;
            var index = map.Bindings.FindIndex(action.Matches);
            var removed = map.Bindings.RemoveAll(binding =>
                action.Matches(binding) || (element.HasSameElement(binding) && IsActive(binding)));

            // The new binding takes the place of the action's first one. If there was none, it comes first.
            if (isMapOfAction) map.Bindings.Insert(Math.Clamp(index, 0, map.Bindings.Count), action.BoundTo(element));
            if (isMapOfAction || removed > 0) Store(map);
        }

        TakeFromOthers(element);

        // Find all redundant maps before removing any, because IsRedundant() depends on the other stored maps.
        foreach (var redundant in AllStoredMaps.FindAll(IsRedundant)) AllStoredMaps.Remove(redundant);
        InputSettingsManager.ApplyAndSave();

        // False while another player uses the key. The action then has a substitute.
        bool IsActive(ElementBinding binding) => currentBindings.Exists(other => other.DoesSame(binding) && other.HasSameElement(binding));
    }

    public void Reset()
    {
        AllStoredMaps.RemoveAll(stored => stored.IsFor(slot, controller));
        InputSettingsManager.ApplyAndSave();
    }

    /// <summary>Removes the key from the other players who share the device now. Absent players keep it for later.</summary>
    private void TakeFromOthers(ElementBinding element)
    {
        var others = PlayerControls.OthersWith(slot, controller).ToList();
        foreach (var stored in AllStoredMaps.Where(stored => others.Exists(other => stored.IsFor(other, controller))))
            stored.RemoveChosen(element.HasSameElement);
    }

    /// <summary>Whether the map has no changes left, and the player would get the same keyboard layout without it.</summary>
    private bool IsRedundant(StoredControllerMap stored)
    {
        if (!stored.ChangesNothing) return false;
        var mapsWithoutIt = PlayerControls.MapsOf(stored.Slot, controller, AllStoredMaps.Where(other => other != stored));
        return mapsWithoutIt.Any(map => (map.Category, map.Layout) == (stored.Map.Category, stored.Map.Layout));
    }

    private bool IsListed(ElementBinding binding) => Actions.Any(action => action.Matches(binding));

    /// <summary>Stores a changed map, and removes the player's old map of the same category.</summary>
    private void Store(ControllerMap map)
    {
        // There must always be a pause key. Otherwise players couldn't leave a full-screen game.
        var pause = Actions.FirstOrDefault(action => action.Action == InputActions.Pause);
        if (pause != null && controller is KeyboardController && !map.Bindings.Exists(pause.Matches))
            map.Bindings.Add(pause.BoundTo(escape));

        AllStoredMaps.RemoveAll(stored => stored.IsFor(slot, controller) && stored.Map.Category == map.Category);
        AllStoredMaps.Add(new StoredControllerMap { Slot = slot, Device = InputDevice.For(controller), Map = map });
    }
}
