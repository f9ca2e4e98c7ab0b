namespace Rollendra.Engine.Input;

/// <summary>All buttons, triggers and stick directions of a gamepad.</summary>
public enum GamepadElement
{
    LeftStickUp, LeftStickDown, LeftStickLeft, LeftStickRight,
    RightStickUp, RightStickDown, RightStickLeft, RightStickRight,
    PadUp, PadDown, PadLeft, PadRight,
    LowerButton, RightButton, LeftButton, UpperButton,
    Start, Back, Guide, LeftShoulder, RightShoulder, LeftTrigger, RightTrigger, LeftStickButton, RightStickButton,
}
