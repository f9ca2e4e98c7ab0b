namespace Rollendra.Game.Input;

/// <summary>The names of all actions that can be bound to a key or button.</summary>
public static class InputActions
{
    public const string Horizontal = "Horizontal";
    public const string Vertical = "Vertical";
    public const string RestartCheckpoint = "Restart Checkpoint";

    public const string Pause = "Pause";
    public const string RestartLevel = "Restart Level";
    public const string NextLevel = "Next Level";
    public const string PreviousLevel = "Previous Level";
    public const string EditLevel = "Edit Level";

    public const string UiHorizontal = "Ui Horizontal";
    public const string UiVertical = "Ui Vertical";
    public const string UiSubmit = "Ui Submit";
    public const string UiBack = "Ui Back";

    /// <summary>Whether the action only works in menus. Its keys and buttons may do something else in a race.</summary>
    public static bool IsMenuAction(string action) => action is UiHorizontal or UiVertical or UiSubmit or UiBack;

    public static bool LeavesLevel(string action) => action is RestartLevel or NextLevel or PreviousLevel or EditLevel;
}
