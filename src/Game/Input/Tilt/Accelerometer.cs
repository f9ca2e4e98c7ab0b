using Rollendra.Engine.Input;

namespace Rollendra.Game.Input;

/// <summary>How the device is tilted against the ground, in degrees.</summary>
public static class Accelerometer
{
    /// <summary>0 lying flat, 90 held upright.</summary>
    public static float YOffsetAngle => MathF.Atan2(Sensors.Up.y, Sensors.Up.z) * 180 / MathF.PI;

    /// <summary>Positive with the right edge down.</summary>
    public static float RollAngle => -MathF.Asin(Math.Clamp(Sensors.Up.x, -1, 1)) * 180 / MathF.PI;
}
