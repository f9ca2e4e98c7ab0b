using Rollendra.Engine.Input;
using Rollendra.Game.Data;

namespace Rollendra.Game.Input;

/// <summary>The keys or buttons of one device for one player. Changes count and are saved at once.</summary>
/// <param name="slot">None for what holds for everybody.</param>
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
    /// With the keys that only give way to another player for now: they are back when he is gone. A map of a single key has none of them,
    /// and begins anew in the part of the keyboard that the player has today. So does one from a part that a friend has.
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

    /// <summary>What works the menus can't also pause or restart: no page could be used any more.</summary>
    public bool Accepts(ElementBinding element) => slot != PlayerSlot.None
        ? PlayerControls.MayChoose(slot, controller, element)
        : !menuKeys.Contains(element.Key) && Bindings.Where(element.HasSameElement).All(IsListed);

    /// <summary>The element is the only one of the action from now on, and no longer that of another, nor of another player.</summary>
    public void Bind(Bindable action, ElementBinding element)
    {
        var now = Bindings.ToList();

        // What another player chose later is his, also when this map becomes the latest.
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

        // An action that has lent out its key has a substitute.
        bool Works(ElementBinding binding) => now.Exists(other => other.DoesSame(binding) && other.HasSameElement(binding));
    }

    public void Reset()
    {
        Stored.RemoveAll(stored => stored.IsFor(slot, controller));
        InputSettingsManager.ApplyAndSave();
    }

    /// <summary>Only from those who play now: what others chose counts when they are back.</summary>
    private void TakeFromOthers(ElementBinding element)
    {
        var others = PlayerControls.OthersWith(slot, controller).ToList();
        foreach (var stored in Stored.Where(stored => others.Exists(other => stored.IsFor(other, controller))))
            stored.LetGo(element.HasSameElement);
    }

    /// <summary>Everything was put back in its place, and the player would have this part of the keyboard anyway.</summary>
    private bool IsNeedless(StoredControllerMap stored) => stored.ChangesNothing
        && PlayerControls.MapsOf(stored.Slot, controller, Stored.Where(other => other != stored))
            .Any(map => (map.Category, map.Layout) == (stored.Map.Category, stored.Map.Layout));

    private bool IsListed(ElementBinding binding) => Actions.Any(action => action.Is(binding));

    private void Store(ControllerMap map)
    {
        // Nobody may be locked in a full screen.
        var pause = Actions.FirstOrDefault(action => action.Action == InputActions.Pause);
        if (pause != null && controller is KeyboardController && !map.Bindings.Exists(pause.Is)) map.Bindings.Add(pause.On(escape));

        Stored.RemoveAll(stored => stored.IsFor(slot, controller) && stored.Map.Category == map.Category);
        Stored.Add(new StoredControllerMap { Slot = slot, Device = InputDevice.For(controller), Map = map });
    }
}
