using Rollendra.Engine.Input;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Ui;

/// <summary>
/// While it runs, neither the game nor the interface gets keys, clicks or gamepad input. Its owner reads them directly from the devices, to
/// bind the next one to an action.
/// </summary>
public sealed class KeyCapture : Component
{
    private static int running;

    public static bool IsActive => running > 0;

    protected override void OnEnable()
    {
        running++;
        InputGate.Close();
    }

    protected override void OnDisable()
    {
        running--;
        InputGate.Open();
    }
}
