using Rollendra.Engine.Input;

namespace Rollendra.Game.Ui;

/// <summary>Passes each key and mouse button event to the listeners in turn, until one of them uses it.</summary>
public sealed class EventMulticast : Singleton<EventMulticast>
{
    private static readonly MouseButton[] buttons = Enum.GetValues<MouseButton>();

    public event Action<InterfaceEvent>? OnEvent;

    protected override void OnSingletonAwake() { }

    /// <summary>Tells the listeners of all keys and mouse buttons that changed in this frame.</summary>
    protected override void Update()
    {
        if (OnEvent is null) return;

        // Stops when a listener opens a dialog, because the dialog gets the remaining keys.
        for (var i = 0; i < Keyboard.Events.Count && !InputGate.IsClosed; i++)
        {
            if (Keyboard.Events[i] is not { Key: not KeyCode.None } key) continue;
            Tell(new InterfaceEvent(key.Down ? InterfaceEventType.KeyDown : InterfaceEventType.KeyUp, key.Modifiers)
            {
                KeyCode = key.Key,
                Repeated = key.Repeated,
            });
        }

        foreach (var button in buttons)
        {
            if (Mouse.WentDown(button)) Tell(new InterfaceEvent(InterfaceEventType.MouseDown, Keyboard.Modifiers) { Button = button });
            if (Mouse.WentUp(button)) Tell(new InterfaceEvent(InterfaceEventType.MouseUp, Keyboard.Modifiers) { Button = button });
        }
    }

    private void Tell(InterfaceEvent interfaceEvent)
    {
        foreach (var listener in Delegate.EnumerateInvocationList(OnEvent))
            if (!interfaceEvent.Used) listener.NotifyAll(interfaceEvent);
    }
}
