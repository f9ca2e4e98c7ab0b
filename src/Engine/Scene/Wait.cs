namespace Rollendra.Engine.Scene;

/// <summary>What a routine waits for before it goes on.</summary>
public readonly struct Wait
{
    internal enum Kind { NextFrame, GameTime, RealTime, EndOfFrame, EndOfStep, Until }

    internal Kind What { get; private init; }
    internal float Time { get; private init; }
    internal Func<bool>? Condition { get; private init; }

    public static Wait NextFrame => default;

    /// <summary>After the frame was drawn, before the next one begins.</summary>
    public static Wait EndOfFrame => new() { What = Kind.EndOfFrame };

    /// <summary>After the messages of the physics step that runs now, or of the next one.</summary>
    public static Wait EndOfStep => new() { What = Kind.EndOfStep };

    /// <summary>Game time: stands still while the game is paused. At the earliest the next frame.</summary>
    public static Wait Seconds(float seconds) => new() { What = Kind.GameTime, Time = seconds };

    /// <summary>Time on the wall clock. At the earliest the next frame.</summary>
    public static Wait RealSeconds(float seconds) => new() { What = Kind.RealTime, Time = seconds };

    /// <summary>The condition is checked once a frame, from the next frame on.</summary>
    public static Wait Until(Func<bool> condition) => new() { What = Kind.Until, Condition = condition };
}
