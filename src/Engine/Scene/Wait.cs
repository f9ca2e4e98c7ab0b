namespace Rollendra.Engine.Scene;

/// <summary>What a routine is waiting for.</summary>
public readonly struct Wait
{
    internal enum Kind { NextFrame, GameTime, RealTime, EndOfFrame, EndOfStep, Until }

    internal Kind What { get; private init; }
    internal float Time { get; private init; }
    internal Func<bool>? Condition { get; private init; }

    public static Wait NextFrame => default;

    /// <summary>Waits until the frame has been drawn.</summary>
    public static Wait EndOfFrame => new() { What = Kind.EndOfFrame };

    /// <summary>
    /// Waits for the end of the current physics step, or of the next one if none is running. Its collision and trigger callbacks have been
    /// called then.
    /// </summary>
    public static Wait EndOfStep => new() { What = Kind.EndOfStep };

    /// <summary>Waits for some seconds of game time, which stands still during a pause, but at least until the next frame.</summary>
    public static Wait Seconds(float seconds) => new() { What = Kind.GameTime, Time = seconds };

    /// <summary>Waits for some seconds of real time, but at least until the next frame.</summary>
    public static Wait RealSeconds(float seconds) => new() { What = Kind.RealTime, Time = seconds };

    /// <summary>Waits until a condition is true. It is checked once per frame, starting with the next one.</summary>
    public static Wait Until(Func<bool> condition) => new() { What = Kind.Until, Condition = condition };
}
