using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using SDL;
using static SDL.SDL3;

namespace Rollendra.Engine.Input;

/// <summary>
/// Detects how a handheld device is held. Its accelerometer tells which way is up. A gyroscope, if there is one, follows rotations without
/// delay.
/// </summary>
public static unsafe class Sensors
{
    /// <summary>
    /// Fraction by which each reading of the accelerometer corrects the up direction. It is higher if there is no gyroscope.
    /// </summary>
    private const float Correction = 0.02f, CorrectionWithoutGyroscope = 0.2f;

    /// <summary>In m/s². Below this, for example in free fall, the accelerometer can't tell which way is up.</summary>
    private const float MinAcceleration = 1;

    /// <summary>In seconds. After a longer gap, the gyroscope's last reading is too old to calculate the rotation.</summary>
    private const float MaxGap = 0.2f;

    private static readonly List<nint> open = [];

    /// <summary>The direction away from the ground, in the sensors' coordinate system.</summary>
    private static Vector3 up = Vector3.Up;

    /// <summary>Time of the last gyroscope reading, in nanoseconds; 0 before the first one.</summary>
    private static ulong lastGyroscopeTime;

    /// <summary>Rotation of the screen's image relative to the sensors, in quarter turns.</summary>
    private static int imageTurnsFromSensors;

    /// <summary>Rotation of the screen's image relative to portrait, in quarter turns. Desktops have landscape.</summary>
    private static int imageTurnsFromPortrait = 1;

    public static bool HasAccelerometer { get; private set; }
    public static bool HasGyroscope { get; private set; }

    /// <summary>
    /// The direction away from the ground, relative to the image on the screen: x points to its right edge, y to its upper edge, and z to
    /// the player.
    /// </summary>
    public static Vector3 Up => imageTurnsFromSensors switch
    {
        1 => new Vector3(-up.y, up.x, up.z),
        2 => new Vector3(-up.x, -up.y, up.z),
        3 => new Vector3(up.y, -up.x, up.z),
        _ => up,
    };

    /// <summary>How the device is held, even if the image isn't rotated with it. Null while it lies flat or is upside down.</summary>
    public static ScreenOrientation? HeldAs
    {
        get
        {
            const float flatFrom = 0.95f;
            if (!HasAccelerometer || MathF.Abs(up.z) > flatFrom) return null;
            var deviceTurnsFromImage = (int)MathF.Round(MathF.Atan2(Up.x, Up.y) / (MathF.PI / 2));
            return ((imageTurnsFromPortrait + deviceTurnsFromImage + 4) % 4) switch
            {
                0 => ScreenOrientation.Portrait,
                1 => ScreenOrientation.LandscapeLeft,
                3 => ScreenOrientation.LandscapeRight,
                _ => null,
            };
        }
    }

    /// <summary>Simulates sensors for tests and tools. <see cref="Up"/> then returns the given direction.</summary>
    public static void Hold(Vector3 worldUp, bool gyroscope = true)
    {
        HasAccelerometer = true;
        HasGyroscope = gyroscope;
        imageTurnsFromSensors = 0;
        imageTurnsFromPortrait = 1;
        up = worldUp.Normalized;
    }

    /// <summary>Opens all accelerometers and gyroscopes of the device.</summary>
    internal static void Open()
    {
        using var sensors = SDL_GetSensors();
        for (var i = 0; sensors != null && i < sensors.Count; i++)
        {
            var kind = SDL_GetSensorTypeForID(sensors[i]);
            if (kind is not (SDL_SensorType.SDL_SENSOR_ACCEL or SDL_SensorType.SDL_SENSOR_GYRO)) continue;
            var sensor = SDL_OpenSensor(sensors[i]);
            if (sensor == null) continue;
            open.Add((nint)sensor);
            if (kind == SDL_SensorType.SDL_SENSOR_ACCEL) HasAccelerometer = true;
            else HasGyroscope = true;
        }

        FollowRotation();
    }

    internal static void Close()
    {
        foreach (var sensor in open) SDL_CloseSensor((SDL_Sensor*)sensor);
        open.Clear();
        Clear();
    }

    internal static void Clear()
    {
        HasAccelerometer = HasGyroscope = false;
        up = Vector3.Up;
        lastGyroscopeTime = 0;
    }

    /// <summary>Updates the image's rotation. The system rotates the image when the device is turned, but not the sensors' axes.</summary>
    internal static void FollowRotation()
    {
        var display = SDL_GetPrimaryDisplay();
        imageTurnsFromPortrait = QuarterTurnsFromPortrait(SDL_GetCurrentDisplayOrientation(display));
        imageTurnsFromSensors = (imageTurnsFromPortrait - QuarterTurnsFromPortrait(SDL_GetNaturalDisplayOrientation(display)) + 4) % 4;
    }

    /// <summary>Updates the up direction. The gyroscope follows quick rotations, and the accelerometer corrects its errors.</summary>
    internal static void Handle(in SDL_SensorEvent e)
    {
        var value = new Vector3(e.data[0], e.data[1], e.data[2]);
        switch (SDL_GetSensorType(SDL_GetSensorFromID(e.which)))
        {
            case SDL_SensorType.SDL_SENSOR_ACCEL when value.Length > MinAcceleration:
                up = Vector3.Lerp(up, value.Normalized, HasGyroscope ? Correction : CorrectionWithoutGyroscope).Normalized;
                break;
            case SDL_SensorType.SDL_SENSOR_GYRO:
                const float secondsPerNanosecond = 1e-9f;
                var seconds = lastGyroscopeTime == 0 ? 0 : (e.sensor_timestamp - lastGyroscopeTime) * secondsPerNanosecond;
                lastGyroscopeTime = e.sensor_timestamp;

                // `value` is the device's angular velocity. Seen from the device, the world rotates the other way, hence the minus.
                if (seconds < MaxGap) up = (up - Vector3.Cross(value, up) * seconds).Normalized;
                break;
        }
    }

    private static int QuarterTurnsFromPortrait(SDL_DisplayOrientation orientation) => orientation switch
    {
        SDL_DisplayOrientation.SDL_ORIENTATION_LANDSCAPE => 1,
        SDL_DisplayOrientation.SDL_ORIENTATION_PORTRAIT_FLIPPED => 2,
        SDL_DisplayOrientation.SDL_ORIENTATION_LANDSCAPE_FLIPPED => 3,
        _ => 0,
    };
}
