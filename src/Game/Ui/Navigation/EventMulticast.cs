using Rollendra.Engine.Input;

namespace Rollendra.Game.Ui;

/// <summary>Tells each key and mouse button of a frame to all who listen, until one of them has used it.</summary>
public sealed class EventMulticast : Singleton<EventMulticast>
{
    private static readonly MouseButton[] buttons = Enum.GetValues<MouseButton>();

    public event Action<InterfaceEvent>? OnEvent;

    protected override void OnSingletonAwake() { }

    protected override void Update()
    {
        if (OnEvent is null) return;

        // A listener may open a dialog, which then has the keys that follow.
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

    private void Tell(InterfaceEvent heard)
    {
        foreach (var listener in Delegate.EnumerateInvocationList(OnEvent))
            if (!heard.Used) listener.Tell(heard);
    }
}
