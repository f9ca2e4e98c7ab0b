using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using SDL;
using static SDL.SDL3;

namespace Rollendra.Engine.Input;

/// <summary>
/// How the device is held. An accelerometer tells which way is up. A gyroscope, if there is one, follows turns without a delay.
/// </summary>
public static unsafe class Sensors
{
    /// <summary>
    /// How much each reading of the accelerometer corrects the direction that the gyroscope gives. Without a gyroscope, it corrects more.
    /// </summary>
    private const float Correction = 0.02f, AloneCorrection = 0.2f;

    /// <summary>In m/s². With less, as in free fall, the accelerometer can't tell which way is up.</summary>
    private const float MinAcceleration = 1;

    /// <summary>In seconds. After a longer gap between two readings, the gyroscope can't tell how far the device was turned.</summary>
    private const float MaxGap = 0.2f;

    private static readonly List<nint> open = [];

    /// <summary>The world's up in the sensors' axes.</summary>
    private static Vector3 up = Vector3.Up;

    /// <summary>When the gyroscope was last read, in nanoseconds; 0 before the first reading.</summary>
    private static ulong lastTurn;

    /// <summary>How many quarter turns the picture is away from the sensors' axes.</summary>
    private static int quarterTurns;

    /// <summary>How many quarter turns the picture is away from portrait. A desktop's picture is in landscape.</summary>
    private static int pictureTurns = 1;

    public static bool HasAccelerometer { get; private set; }
    public static bool HasGyroscope { get; private set; }

    /// <summary>The world's up in the picture's axes: x to its right edge, y to its upper edge, z out of it to the player.</summary>
    public static Vector3 Up => quarterTurns switch
    {
        1 => new Vector3(-up.y, up.x, up.z),
        2 => new Vector3(-up.x, -up.y, up.z),
        3 => new Vector3(up.y, -up.x, up.z),
        _ => up,
    };

    /// <summary>How the device itself is held, whatever its picture does. Null while it lies flat or is upside down.</summary>
    public static ScreenOrientation? HeldAs
    {
        get
        {
            const float flatFrom = 0.95f;
            if (!HasAccelerometer || MathF.Abs(up.z) > flatFrom) return null;
            var turnsFromPicture = (int)MathF.Round(MathF.Atan2(Up.x, Up.y) / (MathF.PI / 2));
            return ((pictureTurns + turnsFromPicture + 4) % 4) switch
            {
                0 => ScreenOrientation.Portrait,
                1 => ScreenOrientation.LandscapeLeft,
                3 => ScreenOrientation.LandscapeRight,
                _ => null,
            };
        }
    }

    /// <summary>For tests and tools: acts as if the device were held so that <see cref="Up"/> is this direction.</summary>
    public static void Hold(Vector3 worldUp, bool gyroscope = true)
    {
        HasAccelerometer = true;
        HasGyroscope = gyroscope;
        quarterTurns = 0;
        pictureTurns = 1;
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
        lastTurn = 0;
    }

    /// <summary>The system rotates the picture when the device is turned, but the sensors' axes stay fixed to the device.</summary>
    internal static void FollowRotation()
    {
        var display = SDL_GetPrimaryDisplay();
        pictureTurns = QuarterTurnsOf(SDL_GetCurrentDisplayOrientation(display));
        quarterTurns = (pictureTurns - QuarterTurnsOf(SDL_GetNaturalDisplayOrientation(display)) + 4) % 4;
    }

    /// <summary>Keeps track of which way is up: the gyroscope follows quick turns, and the accelerometer corrects its errors.</summary>
    internal static void Handle(in SDL_SensorEvent e)
    {
        var value = new Vector3(e.data[0], e.data[1], e.data[2]);
        switch (SDL_GetSensorType(SDL_GetSensorFromID(e.which)))
        {
            case SDL_SensorType.SDL_SENSOR_ACCEL when value.Length > MinAcceleration:
                up = Vector3.Lerp(up, value.Normalized, HasGyroscope ? Correction : AloneCorrection).Normalized;
                break;
            case SDL_SensorType.SDL_SENSOR_GYRO:
                const float secondsPerNanosecond = 1e-9f;
                var seconds = lastTurn == 0 ? 0 : (e.sensor_timestamp - lastTurn) * secondsPerNanosecond;
                lastTurn = e.sensor_timestamp;
                if (seconds < MaxGap) up = (up - Vector3.Cross(value, up) * seconds).Normalized;
                break;
        }
    }

    private static int QuarterTurnsOf(SDL_DisplayOrientation orientation) => orientation switch
    {
        SDL_DisplayOrientation.SDL_ORIENTATION_LANDSCAPE => 1,
        SDL_DisplayOrientation.SDL_ORIENTATION_PORTRAIT_FLIPPED => 2,
        SDL_DisplayOrientation.SDL_ORIENTATION_LANDSCAPE_FLIPPED => 3,
        _ => 0,
    };
}
