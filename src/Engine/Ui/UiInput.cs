using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Ui;

internal enum PointerAction { Move, Press, Release, Scroll, Leave }

/// <summary>What a mouse button or finger did.</summary>
/// <param name="Id">Numbered as in <see cref="PointerEvent.PointerId"/>.</param>
/// <param name="Position">In pixels from the window's lower left corner.</param>
internal readonly record struct PointerInput(PointerAction Action, Vector2 Position, int Id = -1, Vector2 Scroll = default);

/// <summary>The keys that mean something to texts and to the selection.</summary>
internal enum UiKey { Enter, Escape, Tab, Left, Right, Up, Down, Home, End, Backspace, Delete, A, C, V, X }

/// <param name="Word">The key that moves by words and gives commands such as copying.</param>
internal readonly record struct KeyInput(UiKey Key, bool Shift = false, bool Word = false);
