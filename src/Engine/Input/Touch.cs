using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Input;

/// <summary>A finger on the screen, in pixels from its lower left corner. Its id is the lowest that was free when it came down.</summary>
public readonly record struct Touch(int Id, Vector2 Position, Vector2 Delta, TouchPhase Phase);
