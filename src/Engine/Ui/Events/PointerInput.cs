using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Ui;

internal enum PointerAction { Move, Press, Release, Scroll, Leave }

/// <summary>What a mouse button or finger did.</summary>
/// <param name="Position">In pixels from the window's lower left corner.</param>
/// <param name="Id">Numbered as in <see cref="PointerEvent.PointerId"/>.</param>
internal readonly record struct PointerInput(PointerAction Action, Vector2 Position, int Id = -1, Vector2 Scroll = default);
