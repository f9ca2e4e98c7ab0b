using Rollendra.Engine.Input;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Ui;

/// <summary>
/// While it runs, neither the game nor the interface hears a key, a click or a gamepad: its owner reads them from the devices, to bind
/// them to something.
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
