using Rollendra.Engine.Input;
using Rollendra.Game.Data;
using static Rollendra.Game.Input.InputActions;

namespace Rollendra.Game.Input;

/// <summary>Something that a player can put on another key or button: an action, or one half of an axis.</summary>
public sealed record Bindable(string Title, string Category, string Action, bool Negative = false)
{
    private static readonly Bindable[] ofPlayer =
    [
        new("UP", DefaultMaps.Movement, Vertical),
        new("DOWN", DefaultMaps.Movement, Vertical, Negative: true),
        new("LEFT", DefaultMaps.Movement, Horizontal, Negative: true),
        new("RIGHT", DefaultMaps.Movement, Horizontal),
        new("RESTART CHECKPOINT", DefaultMaps.Race, RestartCheckpoint),
    ];

    private static readonly Bindable[] ofEverybody =
    [
        new("PAUSE", DefaultMaps.System, Pause),
        new("RESTART LEVEL", DefaultMaps.System, RestartLevel),
        new("NEXT LEVEL", DefaultMaps.System, NextLevel),
        new("PREVIOUS LEVEL", DefaultMaps.System, PreviousLevel),
        new("EDIT LEVEL", DefaultMaps.System, EditLevel),
    ];

    public static IReadOnlyList<Bindable> Of(PlayerSlot slot) => slot == PlayerSlot.None ? ofEverybody : ofPlayer;

    /// <summary>Whether the binding is for this action, and for this half of an axis.</summary>
    public bool Matches(ElementBinding binding) => binding.Action == Action && binding.Negative == Negative;

    /// <summary>Binds this action to the key or button of another binding.</summary>
    public ElementBinding BoundTo(ElementBinding element) =>
        new() { Action = Action, Negative = Negative, Key = element.Key, ElementName = element.ElementName };
}
