using Rollendra.Engine.Input;

namespace Rollendra.Game.Input;

/// <summary>Tilting the device steers like a tray with a marble on it.</summary>
public static class TiltSteering
{
    /// <summary>The angle in degrees at which the player steers with full force.</summary>
    private const float FullDeflection = 25;

    /// <summary>The exponent of the response curve. Above 1, small tilts steer more finely than large ones.</summary>
    private const float Response = 1.5f;

    private const float DefaultTilt = 40;

    private static Vector3? neutral;

    static TiltSteering() => Application.Ended += static () =>
    {
        neutral = null;
        Experimental = true;
        DeviceTilt = DefaultTilt;
    };

    /// <summary>Whether the tilt from <see cref="CacheReference"/> is used as the neutral one, not <see cref="DeviceTilt"/>.</summary>
    public static bool Experimental { get; set; } = true;

    /// <summary>The neutral forward tilt, in degrees from lying flat.</summary>
    public static float DeviceTilt { get; set; } = DefaultTilt;

    /// <summary>Uses the device's current tilt as the neutral one.</summary>
    public static void CacheReference() => neutral = Sensors.Up;

    public static Vector2 Read()
    {
        if (!Sensors.HasAccelerometer) return Vector2.Zero;
        var angles = Experimental && Sensors.HasGyroscope && neutral is { } reference
            ? FromReference(reference)
            : new Vector2(Accelerometer.RollAngle, DeviceTilt - Accelerometer.YOffsetAngle);
        return new Vector2(Push(angles.x), Push(angles.y));
    }

    /// <summary>Returns the tilt relative to the neutral one, in degrees.</summary>
    private static Vector2 FromReference(Vector3 reference)
    {
        // The up vector relative to the neutral tilt. If the device has exactly that tilt, it is (0, 0, 1).
        var up = Quaternion.FromToRotation(reference, Vector3.Forward) * Sensors.Up;
        return new Vector2(-Degrees(up.x), -Degrees(up.y));
    }

    private static float Degrees(float sine) => MathF.Asin(Math.Clamp(sine, -1, 1)) * 180 / MathF.PI;

    private static float Push(float degrees) => Utils.Ease(Math.Clamp(degrees / FullDeflection, -1, 1), Response);
}
