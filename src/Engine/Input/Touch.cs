using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Input;

/// <summary>A finger that touches the screen. Its position is in pixels from the lower left corner of the screen.</summary>
/// <param name="Id">The lowest id that was free when the touch began.</param>
public readonly record struct Touch(int Id, Vector2 Position, Vector2 Delta, TouchPhase Phase);
