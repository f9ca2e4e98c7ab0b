using Rollendra.Engine.Input;

namespace Rollendra.Game.Ui;

/// <summary>Passes each key and mouse button event to the listeners in turn, until one of them uses it.</summary>
public sealed class EventMulticast : Singleton<EventMulticast>
{
    private static readonly MouseButton[] buttons = Enum.GetValues<MouseButton>();

    public event Action<InterfaceEvent>? OnEvent;

    protected override void OnSingletonAwake() { }

    /// <summary>Raises the event for each key and mouse button that was pressed or released in this frame, and for repeated keys.</summary>
    protected override void Update()
    {
        if (OnEvent is null) return;

        // Stop if a listener opens a dialog, which closes the input gate: the dialog gets the remaining keys.
        for (var i = 0; i < Keyboard.Events.Count && !InputGate.IsClosed; i++)
        {
            var key = Keyboard.Events[i];
            if (key.Key == KeyCode.None) continue;
            Raise(new InterfaceEvent(key.Down ? InterfaceEventType.KeyDown : InterfaceEventType.KeyUp, key.Modifiers)
            {
                KeyCode = key.Key,
                Repeated = key.Repeated,
            });
        }

        foreach (var button in buttons)
        {
            if (Mouse.WentDown(button)) Raise(new InterfaceEvent(InterfaceEventType.MouseDown, Keyboard.Modifiers) { Button = button });
            if (Mouse.WentUp(button)) Raise(new InterfaceEvent(InterfaceEventType.MouseUp, Keyboard.Modifiers) { Button = button });
        }
    }

    private void Raise(InterfaceEvent interfaceEvent)
    {
        foreach (var listener in Delegate.EnumerateInvocationList(OnEvent))
            if (!interfaceEvent.Used) listener.NotifyAll(interfaceEvent);
    }
}
