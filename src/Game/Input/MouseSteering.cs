using Rollendra.Engine.Input;

namespace Rollendra.Game.Input;

/// <summary>Steers with the mouse: its movement deflects a virtual stick that returns to its centre by itself.</summary>
public sealed class MouseSteering
{
    /// <summary>How far the mouse moves to deflect the stick fully, as a fraction of the screen's height.</summary>
    private const float FullDeflection = 0.15f;

    /// <summary>The time in seconds in which the stick returns halfway to its centre.</summary>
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
        stick += Mouse.Delta / (FullDeflection * Screen.Height);
        if (stick.Length > 1) stick = stick.Normalized;
        return stick;
    }
}
