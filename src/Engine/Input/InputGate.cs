namespace Rollendra.Engine.Input;

/// <summary>Keeps keys and gamepads from the game while the interface has them: a dialog, a text field or a key capture.</summary>
public static class InputGate
{
    private static int holders;
    private static bool closedInFrame;

    /// <summary>The gate stays closed for the rest of the frame: the key that ends a dialog must not act in the game as well.</summary>
    public static bool IsClosed => holders > 0 || closedInFrame;

    internal static void Close()
    {
        holders++;
        closedInFrame = true;
    }

    internal static void Open() => holders = Math.Max(holders - 1, 0);

    internal static void EndFrame() => closedInFrame = holders > 0;

    internal static void Clear()
    {
        holders = 0;
        closedInFrame = false;
    }
}
