using Rollendra.Engine.Input;
using Rollendra.Game.Data;
using static Rollendra.Game.Input.InputActions;

namespace Rollendra.Game.Input;

/// <summary>What every key and button does until a player changes it.</summary>
public static class DefaultMaps
{
    /// <summary>Always a controller's first map. It contains nothing but movement, because hints list all of it.</summary>
    public const string Movement = "Movement";
    public const string Race = "Race";
    public const string System = "System";

    /// <summary>For a player who has the keyboard alone.</summary>
    public const string SharedByNobody = "Arrows and WASD";

    /// <summary>Letters stand for their positions on an American keyboard, whatever the player's keys are labelled.</summary>
    private sealed record Layout(string Name, KeyCode[] UpLeftDownRight, KeyCode RestartCheckpoint);

    /// <summary>What the keys of <see cref="Layout.UpLeftDownRight"/> do, in the same order.</summary>
    private static readonly (string Action, bool Negative)[] upLeftDownRight =
        [(Vertical, false), (Horizontal, true), (Vertical, true), (Horizontal, false)];

    private static readonly KeyCode[] arrows = [KeyCode.UpArrow, KeyCode.LeftArrow, KeyCode.DownArrow, KeyCode.RightArrow];
    private static readonly KeyCode[] wasd = [KeyCode.W, KeyCode.A, KeyCode.S, KeyCode.D];

    private static readonly Layout[] layouts =
    [
        new(SharedByNobody, [.. arrows, .. wasd], KeyCode.R),
        new("Arrows", arrows, KeyCode.RightControl),
        new("WASD", wasd, KeyCode.Q),
        new("IJKL", [KeyCode.I, KeyCode.J, KeyCode.K, KeyCode.L], KeyCode.U),
        new("Numpad", [KeyCode.Numpad8, KeyCode.Numpad4, KeyCode.Numpad5, KeyCode.Numpad6], KeyCode.Numpad7),
        new("TFGH", [KeyCode.T, KeyCode.F, KeyCode.G, KeyCode.H], KeyCode.Y),
    ];

    /// <summary>Row by row, so that neighbours in this list also lie side by side on the keyboard.</summary>
    private static readonly KeyCode[] neighbours =
    [
        .. "QWERTYUIOPASDFGHJKLZXCVBNM".Select(letter => KeyCode.A + (letter - 'A')),
        KeyCode.RightControl, KeyCode.RightShift, KeyCode.Numpad7, KeyCode.Numpad9, KeyCode.Numpad1, KeyCode.Numpad3,
    ];

    private static readonly string[] neighbouringButtons =
        ["Start", "Back", "Upper Button", "Left Button", "Left Shoulder", "Right Shoulder", "Left Trigger", "Right Trigger"];

    private static readonly (string Action, KeyCode Key)[] systemKeys =
    [
        (Pause, KeyCode.Escape),
        (RestartLevel, KeyCode.Backspace),
        (NextLevel, KeyCode.PageDown),
        (PreviousLevel, KeyCode.PageUp),
        (EditLevel, KeyCode.F2),
    ];

    /// <summary>For players who share the keyboard, in the order of their slots. There is one layout more than players.</summary>
    public static IReadOnlyList<string> SharedLayouts { get; } = [.. layouts.Skip(1).Select(layout => layout.Name)];

    /// <summary>For players whose own part is taken. Leaves out the numpad, because many keyboards have none.</summary>
    public static IEnumerable<string> SpareLayouts => SharedLayouts.Where(static layout => layout != "Numpad");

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

    /// <summary>Substitutes for a key or button, the nearest first.</summary>
    public static IEnumerable<ElementBinding> Beside(ElementBinding binding)
    {
        if (binding.Key == KeyCode.None)
        {
            var buttonIndex = Array.IndexOf(neighbouringButtons, binding.ElementName);
            return AllAfter(buttonIndex, neighbouringButtons).Select(name => Element(binding.Action, name, binding.Negative));
        }

        // On keyboards that aren't American, the letter of this position is on another key, which may well be free.
        var keyIndex = Array.FindIndex(neighbours, key => Keyboard.InPlaceOf(key) == binding.Key);
        IEnumerable<KeyCode> sameLetter = keyIndex < 0 ? [] : [neighbours[keyIndex]];
        return sameLetter.Concat(AllAfter(keyIndex, neighbours).Select(Keyboard.InPlaceOf))
            .Select(key => new ElementBinding { Action = binding.Action, Negative = binding.Negative, Key = key });

        // Goes on with the first ones after the last. For the index -1, these are all in their default order.
        static IEnumerable<T> AllAfter<T>(int index, T[] all) => all.Skip(index + 1).Concat(all.Take(index + 1));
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

    /// <summary>The maps of one layout: for the keys that steer, and for the one that leads back to the last checkpoint.</summary>
    private static ControllerMap[] ForKeyboard(Layout layout)
    {
        var movement = layout.UpLeftDownRight.Select((key, index) =>
        {
            // The layout of the whole keyboard has two keys for each direction.
            var (action, negative) = upLeftDownRight[index % upLeftDownRight.Length];
            return new ElementBinding { Action = action, Negative = negative, Key = Keyboard.InPlaceOf(key) };
        });
        var restart = Key(RestartCheckpoint, Keyboard.InPlaceOf(layout.RestartCheckpoint));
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
