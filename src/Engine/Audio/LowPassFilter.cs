namespace Rollendra.Engine.Audio;

/// <summary>
/// Damps all sound above a frequency, which may change while the sound plays. It is a state variable filter with trapezoidal integration,
/// as described by Andrew Simper.
/// </summary>
internal struct LowPassFilter
{
    /// <summary>The square root of 2: no frequency is made louder.</summary>
    private const float Damping = 1.414f;
    private const float MinFrequency = 10;

    /// <summary>The filter gets unstable near half the mixer's frequency.</summary>
    private const float MaxFrequency = Mixer.Frequency * 0.45f;

    private float tunedTo;

    /// <summary>The filter's coefficients, which depend on the frequency.</summary>
    private float a, b, c;

    /// <summary>The filter's state: its two integrators.</summary>
    private float first, second;

    /// <summary>Computes the factors that damp everything above this frequency.</summary>
    public void Tune(float frequency)
    {
        if (frequency == tunedTo) return;
        tunedTo = frequency;
        var gain = MathF.Tan(MathF.PI * Math.Clamp(frequency, MinFrequency, MaxFrequency) / Mixer.Frequency);
        a = 1 / (1 + gain * (gain + Damping));
        b = gain * a;
        c = gain * b;
    }

    /// <summary>Sets the state as if the input had always had this value. Otherwise the output would jump at first, which clicks.</summary>
    public void Settle(float input) => (first, second) = (0, input);

    public float Next(float input)
    {
        var difference = input - second;
        var band = a * first + b * difference;
        var low = second + b * first + c * difference;
        first = 2 * band - first;
        second = 2 * low - second;
        return low;
    }
}
