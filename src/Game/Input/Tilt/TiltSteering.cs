using Rollendra.Engine.Input;

namespace Rollendra.Game.Input;

/// <summary>Tilting the device steers like a tray with a marble on it.</summary>
public static class TiltSteering
{
    /// <summary>Degrees for a full push.</summary>
    private const float FullPush = 25;

    /// <summary>Makes steering finer for small tilts than for large ones.</summary>
    private const float Response = 1.5f;

    private const float DefaultTilt = 40;

    private static Vector3? neutral;

    static TiltSteering() => Application.Ended += static () =>
    {
        neutral = null;
        Experimental = true;
        DeviceTilt = DefaultTilt;
    };

    /// <summary>Whether the tilt that was measured in the level is neutral, instead of <see cref="DeviceTilt"/>.</summary>
    public static bool Experimental { get; set; } = true;

    /// <summary>In degrees from lying flat.</summary>
    public static float DeviceTilt { get; set; } = DefaultTilt;

    /// <summary>Makes the device's present tilt the neutral one.</summary>
    public static void CacheReference() => neutral = Sensors.Up;

    public static Vector2 Read()
    {
        if (!Sensors.HasAccelerometer) return Vector2.Zero;
        var angles = Experimental && Sensors.HasGyroscope && neutral is { } reference
            ? FromReference(reference)
            : new Vector2(Accelerometer.RollAngle, DeviceTilt - Accelerometer.YOffsetAngle);
        return new Vector2(Push(angles.x), Push(angles.y));
    }

    /// <summary>Rotates everything so that the neutral tilt lies flat, and measures the angles from there.</summary>
    private static Vector2 FromReference(Vector3 reference)
    {
        var up = Quaternion.FromToRotation(reference, Vector3.Forward) * Sensors.Up;
        return new Vector2(-Degrees(up.x), -Degrees(up.y));
    }

    private static float Degrees(float sine) => MathF.Asin(Math.Clamp(sine, -1, 1)) * 180 / MathF.PI;

    private static float Push(float degrees) => Utils.Ease(Math.Clamp(degrees / FullPush, -1, 1), Response);
}
