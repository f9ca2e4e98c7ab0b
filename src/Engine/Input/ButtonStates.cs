namespace Rollendra.Engine.Input;

/// <summary>
/// The pressed buttons of a device, and those that have changed in this frame. After a short tap, a button can have gone both down and up.
/// </summary>
internal sealed class ButtonStates(int count)
{
    private readonly bool[] down = new bool[count];
    private readonly bool[] wentDown = new bool[count];
    private readonly bool[] wentUp = new bool[count];

    public bool IsDown(int button) => down[button];
    public bool WentDown(int button) => wentDown[button];
    public bool WentUp(int button) => wentUp[button];

    public void Set(int button, bool isDown)
    {
        if (down[button] == isDown) return;
        down[button] = isDown;
        if (isDown) wentDown[button] = true;
        else wentUp[button] = true;
    }

    /// <summary>Consumes a press: <see cref="WentDown"/> returns false for the rest of the frame.</summary>
    public void UseUp(int button) => wentDown[button] = false;

    public void EndFrame()
    {
        Array.Clear(wentDown);
        Array.Clear(wentUp);
    }

    public void Clear()
    {
        Array.Clear(down);
        EndFrame();
    }
}
