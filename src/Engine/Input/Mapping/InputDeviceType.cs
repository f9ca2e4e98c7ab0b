namespace Rollendra.Engine.Input;

/// <summary>The numbers are stored. Gamepads count as joysticks. Custom devices get their values from the program.</summary>
public enum InputDeviceType { Keyboard = 0, Mouse = 1, Joystick = 2, Custom = 20 }
