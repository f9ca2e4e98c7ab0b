using Rollendra.Engine.App;
using Rollendra.Engine.Maths;

namespace Rollendra.Engine.Input;

/// <summary>A virtual controller with two axes, for on-screen controls, tilting, or the mouse as a stick.</summary>
public sealed class CustomController(string name, int id, InputDeviceType type = InputDeviceType.Custom)
    : InputController(name, name, type, id)
{
    private readonly float[] axes = new float[2];
    private long lastReadFrame = -1;

    /// <summary>
    /// Provides the axes. Called at most once per frame, when they are read. If null, they have to be set by <see cref="Set"/>.
    /// </summary>
    public Func<Vector2>? Source { get; init; }

    /// <summary>The x and y axis, from -1 to 1. Right and up are positive.</summary>
    public IReadOnlyList<float> Axes
    {
        get
        {
            if (Source == null || lastReadFrame == Clock.Frame) return axes;
            lastReadFrame = Clock.Frame;
            Set(Source());
            return axes;
        }
    }

    public void Set(Vector2 direction)
    {
        SetAxis(0, direction.x);
        SetAxis(1, direction.y);
    }

    public void SetAxis(int index, float value) => axes[index] = float.IsNaN(value) ? 0 : Math.Clamp(value, -1, 1);

    public override float Value(ElementBinding binding) => binding.ElementName switch
    {
        "Right" => MathF.Max(Axes[0], 0),
        "Left" => MathF.Max(-Axes[0], 0),
        "Up" => MathF.Max(Axes[1], 0),
        "Down" => MathF.Max(-Axes[1], 0),
        _ => 0,
    };
}
