using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Input;

/// <summary>The state of a gamepad in this frame. A gamepad that is unplugged and plugged in again keeps the same instance.</summary>
public sealed class Gamepad
{
    /// <summary>Smaller stick movements are ignored, because a released stick is never exactly at 0.</summary>
    private const float DeadZone = 0.15f;

    /// <summary>A stick or trigger counts as a pressed button from this value on.</summary>
    private const float PressedFrom = 0.5f;

    private static readonly Dictionary<string, GamepadElement> byName = new(StringComparer.OrdinalIgnoreCase);
    private static readonly string[] names = [.. Enum.GetValues<GamepadElement>().Select(ReadableName)];

    private readonly float[] values = new float[names.Length];
    private readonly ButtonStates buttons = new(names.Length);
    private Vector2 leftStick, rightStick;

    static Gamepad()
    {
        for (var i = 0; i < names.Length; i++) byName[names[i]] = (GamepadElement)i;
    }

    internal Gamepad(string name, string guid) => (Name, Guid) = (name, guid);

    public string Name { get; }

    /// <summary>Identifies the gamepad's model. It never changes, and is the same for all gamepads of this model.</summary>
    public string Guid { get; }

    public bool Connected { get; internal set; } = true;

    public static string NameOf(GamepadElement element) => names[(int)element];

    public static bool TryFind(string name, out GamepadElement element) => byName.TryGetValue(name, out element);

    /// <summary>From 0 to 1.</summary>
    public float Value(GamepadElement element) => values[(int)element];

    public bool IsDown(GamepadElement element) => buttons.IsDown((int)element);

    public bool WentDown(GamepadElement element) => buttons.WentDown((int)element);

    /// <summary>Sets the raw position of the left stick, from -1 to 1 on each axis. Up is positive.</summary>
    public void MoveLeftStick(Vector2 to)
    {
        leftStick = to;
        SetStick(GamepadElement.LeftStickUp, to);
    }

    public void MoveRightStick(Vector2 to)
    {
        rightStick = to;
        SetStick(GamepadElement.RightStickUp, to);
    }

    public void Set(GamepadElement element, float value)
    {
        values[(int)element] = value;
        buttons.Set((int)element, value >= PressedFrom);
    }

    internal void MoveAxis(bool right, int axis, float value)
    {
        var stick = right ? rightStick : leftStick;
        stick[axis] = value;
        if (right) MoveRightStick(stick);
        else MoveLeftStick(stick);
    }

    internal void EndFrame() => buttons.EndFrame();

    internal void Release()
    {
        Array.Clear(values);
        buttons.Clear();
        leftStick = rightStick = Vector2.Zero;
    }

    /// <summary>Sets the stick's four elements from its position, with the dead zone applied.</summary>
    /// <param name="up">The stick's first element. Those for down, left and right follow it.</param>
    private void SetStick(GamepadElement up, Vector2 position)
    {
        var length = position.Length;
        var push = length <= DeadZone ? Vector2.Zero : position / length * MathF.Min((length - DeadZone) / (1 - DeadZone), 1);
        Set(up, MathF.Max(push.y, 0));
        Set(up + 1, MathF.Max(-push.y, 0));
        Set(up + 2, MathF.Max(-push.x, 0));
        Set(up + 3, MathF.Max(push.x, 0));
    }

    /// <summary>Returns the element's name for users, such as "Left Stick Up" or "D-Pad Up".</summary>
    private static string ReadableName(GamepadElement element)
    {
        var letters = element.ToString().Select((letter, i) => i > 0 && char.IsUpper(letter) ? $" {letter}" : $"{letter}");
        var words = string.Concat(letters);
        return words.StartsWith("Pad ") ? "D-" + words : words;
    }
}
