namespace Rollendra.Engine.Input;

/// <summary>A key that went down or up, or typed text. A key that is held goes down again and again. Typed text has no key.</summary>
public readonly record struct KeyEvent(KeyCode Key, bool Down, bool Repeated, KeyModifiers Modifiers, string Text = "");
