namespace Rollendra.Game.Input;

/// <summary>How tilting the device steers.</summary>
public sealed class GyroSettings
{
    /// <summary>The way the device is held when a level begins is neutral.</summary>
    public bool Experimental = true;

    /// <summary>Tilting wants to be set up before it is first used.</summary>
    public bool TriggerCalibration = true;

    /// <summary>The neutral forward tilt in degrees.</summary>
    public float DeviceTilt = 40;
}
