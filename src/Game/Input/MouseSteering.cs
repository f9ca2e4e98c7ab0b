using Rollendra.Engine.Input;

namespace Rollendra.Game.Input;

/// <summary>Moving the mouse pushes a stick that soon swings back by itself.</summary>
public sealed class MouseSteering
{
    /// <summary>How far the mouse moves for a full push, as a fraction of the screen's height.</summary>
    private const float FullPush = 0.15f;

    /// <summary>In how many seconds the stick swings halfway back.</summary>
    private const float HalfLife = 0.15f;

    private Vector2 stick;

    /// <summary>Only steers while the race holds the cursor; otherwise the mouse is needed for clicking.</summary>
    public Vector2 Read()
    {
        if (!Cursor.Locked)
        {
            stick = Vector2.Zero;
            return stick;
        }

        stick *= MathF.Pow(0.5f, Clock.RealDelta / HalfLife);
        stick += Mouse.Delta / (FullPush * Screen.Height);
        if (stick.Length > 1) stick = stick.Normalized;
        return stick;
    }
}
