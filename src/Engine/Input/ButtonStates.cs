namespace Rollendra.Engine.Input;

/// <summary>Which buttons of a device are down, and which changed in this frame. A short tap both goes down and up in one frame.</summary>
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

    /// <summary>Hides this frame's press from all code that asks later.</summary>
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
