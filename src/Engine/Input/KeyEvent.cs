namespace Rollendra.Engine.Input;

/// <summary>A pressed or released key, or typed text without a key. A held key repeats its press.</summary>
public readonly record struct KeyEvent(KeyCode Key, bool Down, bool Repeated, KeyModifiers Modifiers, string Text = "");
