namespace Rollendra.Engine.Input;

/// <summary>A controller whose two axes the program feeds: on-screen controls, tilt, or the mouse as a stick.</summary>
public sealed class CustomController(string name, int id, InputDeviceType type = InputDeviceType.Custom)
    : InputController(name, name, type, id)
{
    private readonly float[] axes = new float[2];

    /// <summary>To the right and upwards, from -1 to 1.</summary>
    public IReadOnlyList<float> Axes => axes;

    public void SetAxis(int index, float value) => axes[index] = float.IsNaN(value) ? 0 : Math.Clamp(value, -1, 1);

    public override float Value(ElementBinding binding) => binding.ElementName switch
    {
        "Right" => MathF.Max(axes[0], 0),
        "Left" => MathF.Max(-axes[0], 0),
        "Up" => MathF.Max(axes[1], 0),
        "Down" => MathF.Max(-axes[1], 0),
        _ => 0,
    };
}
