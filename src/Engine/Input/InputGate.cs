namespace Rollendra.Engine.Input;

/// <summary>Blocks keyboard and gamepad input for the game while a dialog or text field uses it, or while the user assigns a key.</summary>
public static class InputGate
{
    private static int holders;
    private static bool closedInFrame;

    /// <summary>Stays true until the end of the frame, because the key that closes a dialog must not control the game as well.</summary>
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
