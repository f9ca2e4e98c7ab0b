namespace Rollendra.Game.Input;

/// <summary>How tilting the device steers.</summary>
public sealed class GyroSettings
{
    /// <summary>Whether the device's tilt at the start of a level is used as the neutral one, not <see cref="DeviceTilt"/>.</summary>
    public bool Experimental = true;

    /// <summary>Whether the calibration dialog opens when the player chooses to steer by tilting.</summary>
    public bool TriggerCalibration = true;

    /// <summary>The neutral forward tilt in degrees.</summary>
    public float DeviceTilt = 40;
}
