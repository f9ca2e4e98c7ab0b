namespace Rollendra.Engine.Audio;

/// <summary>
/// Low-pass filter whose cutoff frequency may change while a sound plays. It is the state variable filter with trapezoidal integration by
/// Andrew Simper. The coefficients have the same names as in his papers.
/// </summary>
internal struct LowPassFilter
{
    /// <summary>Square root of 2. Lower values would amplify the frequencies around the cutoff.</summary>
    private const float Damping = 1.414f;
    private const float MinFrequency = 10;

    /// <summary>The filter gets unstable near half the mixer's frequency.</summary>
    private const float MaxFrequency = Mixer.Frequency * 0.45f;

    private float cutoff;

    /// <summary>Coefficients, which depend on the cutoff frequency.</summary>
    private float a1, a2, a3;

    private float integrator1, integrator2;

    /// <summary>Sets the cutoff frequency, in hertz.</summary>
    public void SetCutoff(float frequency)
    {
        if (frequency == cutoff) return;
        cutoff = frequency;

        // Coefficients of Simper's state variable filter.
        var g = MathF.Tan(MathF.PI * Math.Clamp(frequency, MinFrequency, MaxFrequency) / Mixer.Frequency);
        a1 = 1 / (1 + g * (g + Damping));
        a2 = g * a1;
        a3 = g * a2;
    }

    /// <summary>Sets the state as if the input had always had this value. Otherwise the output would jump at first, which clicks.</summary>
    public void Settle(float input) => (integrator1, integrator2) = (0, input);

    /// <summary>Filters one sample.</summary>
    public float Next(float input)
    {
        // One step of Simper's state variable filter. It computes a band-pass and a low-pass output; only the latter is used.
        var difference = input - integrator2;
        var bandPass = a1 * integrator1 + a2 * difference;
        var lowPass = integrator2 + a2 * integrator1 + a3 * difference;
        integrator1 = 2 * bandPass - integrator1;
        integrator2 = 2 * lowPass - integrator2;
        return lowPass;
    }
}
