using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using SDL;

namespace Rollendra.Engine.Input;

/// <summary>A finger on the screen, in pixels from its lower left corner. Its id is the lowest that was free when it came down.</summary>
public readonly record struct Touch(int Id, Vector2 Position, Vector2 Delta, TouchPhase Phase);
