namespace Rollendra.Engine.Input;

/// <summary>The numbers are stored. Joysticks are gamepads too; custom devices are fed by the program.</summary>
public enum InputDeviceType { Keyboard = 0, Mouse = 1, Joystick = 2, Custom = 20 }
