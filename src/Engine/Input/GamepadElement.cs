namespace Rollendra.Engine.Input;

/// <summary>Everything on a gamepad that can be pushed; a stick is four of them.</summary>
public enum GamepadElement
{
    LeftStickUp, LeftStickDown, LeftStickLeft, LeftStickRight,
    RightStickUp, RightStickDown, RightStickLeft, RightStickRight,
    PadUp, PadDown, PadLeft, PadRight,
    LowerButton, RightButton, LeftButton, UpperButton,
    Start, Back, Guide, LeftShoulder, RightShoulder, LeftTrigger, RightTrigger, LeftStickButton, RightStickButton,
}
