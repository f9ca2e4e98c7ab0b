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

    public bool IsChanged => Stored.Exists(stored => stored.IsFor(slot, controller));

    private static List<StoredControllerMap> Stored => Context.Settings.ControllerMaps;

    /// <summary>
    /// The maps from which a change starts. These are the player's stored maps, because they also contain the keys that only give way to
    /// another player for now. A stored map isn't used if it has a single key, or if it is for another part of the keyboard than the player
    /// has today.
    /// </summary>
    private ControllerMap[] Maps
    {
        get
        {
            var maps = slot == PlayerSlot.None ? DefaultMaps.For(slot, controller.Type, "") : PlayerControls.MapsOf(slot, controller);
            return [.. maps.Select(map => Own.Select(stored => stored.Map).FirstOrDefault(own =>
                own.Category == map.Category && own.Bindings.Count > 1 && !IsElsewhere(own.Layout, map.Layout), map))];

            static bool IsElsewhere(string layout, string today) =>
                layout != today && layout != DefaultMaps.SharedByNobody && today != DefaultMaps.SharedByNobody;
        }
    }

    private IEnumerable<StoredControllerMap> Own => Stored.Where(stored => stored.IsFor(slot, controller));

    private IEnumerable<ElementBinding> Bindings => PlayerControls.MapsOf(slot, controller).SelectMany(map => map.Bindings);

    public IEnumerable<ElementBinding> ElementsOf(Bindable action) => Bindings.Where(action.Is);

    /// <summary>Keys that operate the menus can't also pause or restart; otherwise no page could be used any more.</summary>
    public bool Accepts(ElementBinding element) => slot != PlayerSlot.None
        ? PlayerControls.MayChoose(slot, controller, element)
        : !menuKeys.Contains(element.Key) && Bindings.Where(element.HasSameElement).All(IsListed);

    /// <summary>Binds the action to this element alone. Other actions and other players lose the element.</summary>
    public void Bind(Bindable action, ElementBinding element)
    {
        var now = Bindings.ToList();

        // Gives up the keys that another player chose later. This map is about to become the latest, and would take them back.
        foreach (var stored in Own) stored.LetGo(binding => !Works(binding));

        foreach (var map in Maps)
        {
            var own = map.Category == action.Category;
            var place = map.Bindings.FindIndex(action.Is);
            var removed = map.Bindings.RemoveAll(binding => action.Is(binding) || (element.HasSameElement(binding) && Works(binding)));
            if (own) map.Bindings.Insert(Math.Clamp(place, 0, map.Bindings.Count), action.On(element));
            if (own || removed > 0) Store(map);
        }

        TakeFromOthers(element);
        foreach (var needless in Stored.FindAll(IsNeedless)) Stored.Remove(needless);
        InputSettingsManager.ApplyAndSave();

        // False if the key had to give way to another player's. The action has a substitute then.
        bool Works(ElementBinding binding) => now.Exists(other => other.DoesSame(binding) && other.HasSameElement(binding));
    }

    public void Reset()
    {
        Stored.RemoveAll(stored => stored.IsFor(slot, controller));
        InputSettingsManager.ApplyAndSave();
    }

    /// <summary>Takes the element only from players who take part now. What the others chose counts again when they are back.</summary>
    private void TakeFromOthers(ElementBinding element)
    {
        var others = PlayerControls.OthersWith(slot, controller).ToList();
        foreach (var stored in Stored.Where(stored => others.Exists(other => stored.IsFor(other, controller))))
            stored.LetGo(element.HasSameElement);
    }

    /// <summary>Whether the map has no changes left, and the player would get the same part of the keyboard without it.</summary>
    private bool IsNeedless(StoredControllerMap stored) => stored.ChangesNothing
        && PlayerControls.MapsOf(stored.Slot, controller, Stored.Where(other => other != stored))
            .Any(map => (map.Category, map.Layout) == (stored.Map.Category, stored.Map.Layout));

    private bool IsListed(ElementBinding binding) => Actions.Any(action => action.Is(binding));

    private void Store(ControllerMap map)
    {
        // There is always a key for the pause; otherwise players could be locked in a full-screen game.
        var pause = Actions.FirstOrDefault(action => action.Action == InputActions.Pause);
        if (pause != null && controller is KeyboardController && !map.Bindings.Exists(pause.Is)) map.Bindings.Add(pause.On(escape));

        Stored.RemoveAll(stored => stored.IsFor(slot, controller) && stored.Map.Category == map.Category);
        Stored.Add(new StoredControllerMap { Slot = slot, Device = InputDevice.For(controller), Map = map });
    }
}
