using Rollendra.Engine.Input;
using Rollendra.Game.Data;
using static Rollendra.Game.Input.InputActions;

namespace Rollendra.Game.Input;

/// <summary>The default bindings of keyboards, gamepads and on-screen controls.</summary>
public static class DefaultMaps
{
    /// <summary>The category of every controller's first map. It has only steering keys, because hints list all keys of that map.</summary>
    public const string Movement = "Movement";
    public const string Race = "Race";
    public const string System = "System";

    /// <summary>The layout for a player who doesn't share the keyboard.</summary>
    public const string WholeKeyboard = "Arrows and WASD";

    /// <summary>Letters stand for their positions on an American keyboard, whatever the player's keys are labelled.</summary>
    private sealed record Layout(string Name, KeyCode[] UpLeftDownRight, KeyCode RestartCheckpoint);

    /// <summary>What the keys of <see cref="Layout.UpLeftDownRight"/> do, in the same order.</summary>
    private static readonly (string Action, bool Negative)[] upLeftDownRight =
        [(Vertical, false), (Horizontal, true), (Vertical, true), (Horizontal, false)];

    private static readonly KeyCode[] arrows = [KeyCode.UpArrow, KeyCode.LeftArrow, KeyCode.DownArrow, KeyCode.RightArrow];
    private static readonly KeyCode[] wasd = [KeyCode.W, KeyCode.A, KeyCode.S, KeyCode.D];

    private static readonly Layout[] layouts =
    [
        new(WholeKeyboard, [.. arrows, .. wasd], KeyCode.R),
        new("Arrows", arrows, KeyCode.RightControl),
        new("WASD", wasd, KeyCode.Q),
        new("IJKL", [KeyCode.I, KeyCode.J, KeyCode.K, KeyCode.L], KeyCode.U),
        new("Numpad", [KeyCode.Numpad8, KeyCode.Numpad4, KeyCode.Numpad5, KeyCode.Numpad6], KeyCode.Numpad7),
        new("TFGH", [KeyCode.T, KeyCode.F, KeyCode.G, KeyCode.H], KeyCode.Y),
    ];

    /// <summary>Keys row by row, so that keys next to each other in this list are also close on the keyboard.</summary>
    private static readonly KeyCode[] keysByPosition =
    [
        .. "QWERTYUIOPASDFGHJKLZXCVBNM".Select(letter => KeyCode.A + (letter - 'A')),
        KeyCode.RightControl, KeyCode.RightShift, KeyCode.Numpad7, KeyCode.Numpad9, KeyCode.Numpad1, KeyCode.Numpad3,
    ];

    private static readonly string[] buttonsByPosition =
        ["Start", "Back", "Upper Button", "Left Button", "Left Shoulder", "Right Shoulder", "Left Trigger", "Right Trigger"];

    private static readonly (string Action, KeyCode Key)[] systemKeys =
    [
        (Pause, KeyCode.Escape),
        (RestartLevel, KeyCode.Backspace),
        (NextLevel, KeyCode.PageDown),
        (PreviousLevel, KeyCode.PageUp),
        (EditLevel, KeyCode.F2),
    ];

    /// <summary>The layouts for players who share a keyboard, in the order of their slots. The last one is only a fallback.</summary>
    public static IReadOnlyList<string> SharedLayouts { get; } = [.. layouts.Skip(1).Select(layout => layout.Name)];

    /// <summary>The layouts for players whose own one is taken. Leaves out the numpad, because many keyboards have none.</summary>
    public static IEnumerable<string> FallbackLayouts => SharedLayouts.Where(static layout => layout != "Numpad");

    /// <summary>A player's maps for a type of controller. For the slot None, the actions that work for everybody.</summary>
    /// <param name="keyboardLayout">An unknown name gives the layout of the whole keyboard.</param>
    public static ControllerMap[] For(PlayerSlot slot, InputDeviceType type, string keyboardLayout) => type switch
    {
        _ when slot == PlayerSlot.None => ForEverybody(type),
        InputDeviceType.Keyboard => ForKeyboard(layouts.FirstOrDefault(layout => layout.Name == keyboardLayout, layouts[0])),
        InputDeviceType.Joystick =>
            [Map(Movement, [.. Stick("Left Stick"), .. Stick("D-Pad")]), Map(Race, [Element(RestartCheckpoint, "Upper Button")])],
        _ => [Map(Movement, [.. Stick("")])],
    };

    /// <summary>Returns keys or buttons that can replace the one of a binding, the nearest first.</summary>
    public static IEnumerable<ElementBinding> SubstitutesFor(ElementBinding binding)
    {
        if (binding.Key == KeyCode.None)
        {
            var buttonIndex = Array.IndexOf(buttonsByPosition, binding.ElementName);
            return StartAfter(buttonIndex, buttonsByPosition).Select(name => Element(binding.Action, name, binding.Negative));
        }

        // On a French keyboard, the default key Q becomes A, which is in the same place. If A is taken, the key labelled Q is tried first.
        var keyIndex = Array.FindIndex(keysByPosition, key => Keyboard.KeyAtPositionOf(key) == binding.Key);
        IEnumerable<KeyCode> keyWithAmericanLabel = keyIndex < 0 ? [] : [keysByPosition[keyIndex]];
        return keyWithAmericanLabel.Concat(StartAfter(keyIndex, keysByPosition).Select(Keyboard.KeyAtPositionOf))
            .Select(key => new ElementBinding { Action = binding.Action, Negative = binding.Negative, Key = key });

        // Returns all items, beginning after the index and wrapping around at the end. The index -1 keeps their order.
        static IEnumerable<T> StartAfter<T>(int index, T[] all) => all.Skip(index + 1).Concat(all.Take(index + 1));
    }

    private static ControllerMap[] ForEverybody(InputDeviceType type) => type switch
    {
        InputDeviceType.Keyboard => [Map(System, systemKeys.Select(entry => Key(entry.Action, entry.Key)))],
        InputDeviceType.Joystick =>
        [
            Map(System,
            [
                Element(Pause, "Start"), Element(UiSubmit, "Lower Button"), Element(UiBack, "Right Button"),
                .. Stick("Left Stick", UiHorizontal, UiVertical), .. Stick("D-Pad", UiHorizontal, UiVertical),
            ]),
        ],
        _ => [],
    };

    /// <summary>Makes the maps of one layout: the keys that steer, and the one that leads back to the last checkpoint.</summary>
    private static ControllerMap[] ForKeyboard(Layout layout)
    {
        // Each letter of the layout is converted to the key that has the same position on the player's keyboard.
        var movement = layout.UpLeftDownRight.Select((key, index) =>
        {
            // The layout of the whole keyboard has two keys for each direction.
            var (action, negative) = upLeftDownRight[index % upLeftDownRight.Length];
            return new ElementBinding { Action = action, Negative = negative, Key = Keyboard.KeyAtPositionOf(key) };
        });
        var restart = Key(RestartCheckpoint, Keyboard.KeyAtPositionOf(layout.RestartCheckpoint));
        ControllerMap[] maps = [Map(Movement, movement), Map(Race, [restart])];
        foreach (var map in maps) map.Layout = layout.Name;
        return maps;
    }

    private static IEnumerable<ElementBinding> Stick(string stick, string horizontal = Horizontal, string vertical = Vertical) =>
    [
        Element(vertical, $"{stick} Up".Trim()), Element(vertical, $"{stick} Down".Trim(), negative: true),
        Element(horizontal, $"{stick} Left".Trim(), negative: true), Element(horizontal, $"{stick} Right".Trim()),
    ];

    private static ElementBinding Key(string action, KeyCode key) => new() { Action = action, Key = key };

    private static ElementBinding Element(string action, string name, bool negative = false) =>
        new() { Action = action, ElementName = name, Negative = negative };

    private static ControllerMap Map(string category, IEnumerable<ElementBinding> bindings)
    {
        var map = new ControllerMap { Category = category, Layout = "Default" };
        map.Bindings.AddRange(bindings);
        return map;
    }
}
