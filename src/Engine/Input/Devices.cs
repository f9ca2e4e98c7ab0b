using Rollendra.Engine.App;
using Rollendra.Engine.Audio;
using SDL;
using static SDL.SDL3;

namespace Rollendra.Engine.Input;

/// <summary>Receives the events of all input devices.</summary>
public static class Devices
{
    /// <summary>Passes an event on to the class of its device.</summary>
    public static void Handle(in SDL_Event e)
    {
        switch (e.Type)
        {
            case SDL_EventType.SDL_EVENT_KEY_DOWN or SDL_EventType.SDL_EVENT_KEY_UP:
                Keyboard.Handle(e.key);
                break;
            case SDL_EventType.SDL_EVENT_KEYMAP_CHANGED:
                Keyboard.ChangeLayout();
                break;
            case SDL_EventType.SDL_EVENT_TEXT_INPUT:
                Keyboard.Type(e.text.GetText() ?? "");
                break;

            // SDL also reports touches as mouse events. Ignore those, or each tap would count twice.
            case SDL_EventType.SDL_EVENT_MOUSE_MOTION when e.motion.which != SDL_TOUCH_MOUSEID:
                Mouse.Handle(e.motion);
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN or SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP
                when e.button.which != SDL_TOUCH_MOUSEID:
                Mouse.Handle(e.button);
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_WHEEL:
                Mouse.Handle(e.wheel);
                break;
            case SDL_EventType.SDL_EVENT_FINGER_DOWN or SDL_EventType.SDL_EVENT_FINGER_UP or SDL_EventType.SDL_EVENT_FINGER_MOTION
                or SDL_EventType.SDL_EVENT_FINGER_CANCELED:
                Touches.Handle(e.tfinger);
                break;
            case SDL_EventType.SDL_EVENT_SENSOR_UPDATE:
                Sensors.Handle(e.sensor);
                break;
            case SDL_EventType.SDL_EVENT_DISPLAY_ORIENTATION:
                Sensors.FollowRotation();
                break;
            case SDL_EventType.SDL_EVENT_AUDIO_DEVICE_ADDED or SDL_EventType.SDL_EVENT_AUDIO_DEVICE_REMOVED:
                AudioOutput.Handle(e);
                break;
            default:
                GamepadPorts.Handle(e);
                break;
        }
    }

    /// <summary>Starts to receive gamepads and sensors. SDL also raises an event for each gamepad that is already plugged in.</summary>
    internal static void Open()
    {
        if (!SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_GAMEPAD)) EngineLog.Info($"No gamepads: {SDL_GetError()}");
        if (SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_SENSOR)) Sensors.Open();
    }

    internal static void Close()
    {
        GamepadPorts.Close();
        Sensors.Close();
    }

    /// <summary>Resets states that last one frame, such as newly pressed keys.</summary>
    internal static void EndFrame()
    {
        Keyboard.EndFrame();
        Mouse.EndFrame();
        Touches.EndFrame();
        Gamepads.EndFrame();
        InputGate.EndFrame();
    }

    internal static void Clear()
    {
        Keyboard.Clear();
        Mouse.Clear();
        Touches.Clear();
        Cursor.Clear();
        Sensors.Clear();
        Gamepads.Clear();
        InputLibrary.Clear();
        InputGate.Clear();
    }
}
