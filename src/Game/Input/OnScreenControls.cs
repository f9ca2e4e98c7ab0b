using Rollendra.Engine.Input;

namespace Rollendra.Game.Input;

/// <summary>What a finger on a drawn control means for the ball.</summary>
public static class OnScreenControls
{
    /// <summary>The knob hangs on the finger but never leaves its ring; returns where to draw it.</summary>
    public static Vector2 MoveKnob(CustomController joystick, Vector2 fingerFromCenter, float ringRadius)
    {
        var push = fingerFromCenter / ringRadius;
        if (push.Length > 1) push = push.Normalized;
        joystick.Set(push);
        return push * ringRadius;
    }

    /// <summary>Eight directions, always with full push.</summary>
    public static void PressArrows(CustomController dPad, Vector2 fingerFromCenter)
    {
        // Between two arrows lies an eighth of the circle that presses both.
        var tan = MathF.Tan(MathF.PI / 8);
        var (x, y) = (MathF.Abs(fingerFromCenter.x), MathF.Abs(fingerFromCenter.y));
        dPad.Set(new Vector2(x > y * tan ? MathF.Sign(fingerFromCenter.x) : 0, y > x * tan ? MathF.Sign(fingerFromCenter.y) : 0));
    }

    public static void Release(CustomController control) => control.Set(Vector2.Zero);
}
