namespace Rollendra.Engine.Input;

/// <summary>A key that went down (again and again while it is held) or up, or text that was typed; then the key is none.</summary>
public readonly record struct KeyEvent(KeyCode Key, bool Down, bool Repeated, KeyModifiers Modifiers, string Text = "");
