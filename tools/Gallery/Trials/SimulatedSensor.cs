using Rollendra.Engine.Input;

namespace Rollendra.Tools.Galleries;

/// <summary>Stands in for a phone's sensors through all scenes: I, J, K and L tilt the device.</summary>
public sealed class SimulatedSensor : Singleton<SimulatedSensor>
{
    private const float DegreesASecond = 30;

    private readonly HashSet<KeyCode> held = [];
    private float pitch = 55;
    private float roll;

    public static void Build()
    {
        new SceneObject("Simulated Sensor").AddComponent<SimulatedSensor>();
        LevelTest.Add();
    }

    protected override void OnSingletonAwake() => Update();

    /// <summary>Reads the raw key events, because a sensor also works while a dialog is open, when the game gets no keys.</summary>
    protected override void Update()
    {
        foreach (var key in Keyboard.Events) _ = key.Down ? held.Add(key.Key) : held.Remove(key.Key);
        pitch += Turn(KeyCode.K, KeyCode.I);
        roll += Turn(KeyCode.L, KeyCode.J);
        Sensors.Hold(Quaternion.Euler(-pitch, 0, 0) * (Quaternion.Euler(0, -roll, 0) * Vector3.Forward));
    }

    private float Turn(KeyCode more, KeyCode less) =>
        ((held.Contains(more) ? 1 : 0) - (held.Contains(less) ? 1 : 0)) * DegreesASecond * Clock.RealDelta;
}
