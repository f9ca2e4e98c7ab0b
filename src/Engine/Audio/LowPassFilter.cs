namespace Rollendra.Engine.Audio;

/// <summary>Damps all sound above a frequency, which may change while the sound plays.</summary>
internal struct LowPassFilter
{
    private const float Damping = 1.414f;
    private float tuned;
    private float a, b, c;
    private float first, second;

    public void Tune(float frequency)
    {
        if (frequency == tuned) return;
        tuned = frequency;
        var pitch = MathF.Tan(MathF.PI * Math.Clamp(frequency, 10, Mixer.Frequency * 0.45f) / Mixer.Frequency);
        a = 1 / (1 + pitch * (pitch + Damping));
        b = pitch * a;
        c = pitch * b;
    }

    /// <summary>Sets the state as if the input had always had this value. Otherwise the output would jump at first, which clicks.</summary>
    public void Settle(float input) => (first, second) = (0, input);

    public float Next(float input)
    {
        var rest = input - second;
        var band = a * first + b * rest;
        var low = second + b * first + c * rest;
        first = 2 * band - first;
        second = 2 * low - second;
        return low;
    }
}
