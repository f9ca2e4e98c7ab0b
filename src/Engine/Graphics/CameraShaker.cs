using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>Shakes the camera on the same object around its resting pose.</summary>
public sealed class CameraShaker : Component
{
    private const float UnitsPerMagnitude = 0.06f;
    private const float DegreesPerMagnitude = 0.3f;

    private readonly List<Shake> shakes = [];
    private bool displaced;

    /// <summary>The camera's position without the shake. Code that moves the camera during a shake must set it.</summary>
    public Vector3 RestPosition { get; set; }
    public Vector3 RestEulerAngles { get; set; }

    /// <param name="NoiseStart">Offset into the noise, so that two shakes at once don't move the camera alike.</param>
    private record struct Shake(float Magnitude, float Roughness, float FadeIn, float FadeOut, float Age, float NoiseStart)
    {
        public readonly bool IsOver => Age >= FadeIn + FadeOut;

        /// <summary>Rises from 0 to 1 during the fade-in, and falls back to 0 during the fade-out.</summary>
        public readonly float FadeFactor => Age < FadeIn ? Age / FadeIn : 1 - (Age - FadeIn) / FadeOut;
    }

    /// <summary>Starts a shake that grows during the fade-in and then dies away. Several shakes add up.</summary>
    public void ShakeOnce(float magnitude, float roughness, float fadeIn, float fadeOut)
    {
        if (!displaced)
        {
            RestPosition = Transform.Position;
            RestEulerAngles = Transform.EulerAngles;
        }

        // Arbitrary numbers that give each shake a different offset.
        var noiseStart = shakes.Count * 17.3f + (float)Clock.Time % 100;
        shakes.Add(new Shake(magnitude, roughness, fadeIn, fadeOut, Age: 0, noiseStart));
    }

    /// <summary>
    /// Moves the camera back to its resting pose before other code moves it on. Otherwise, the offsets of all frames would add up.
    /// </summary>
    protected override void Update()
    {
        if (displaced) Transform.SetPositionAndRotation(RestPosition, Quaternion.Euler(RestEulerAngles));
    }

    /// <summary>Moves and rotates the camera by the sum of all shakes.</summary>
    protected override void AfterUpdate()
    {
        if (shakes.Count == 0 && !displaced) return;
        var offset = Vector3.Zero;
        var eulerAngles = Vector3.Zero;
        for (var i = shakes.Count - 1; i >= 0; i--)
        {
            var shake = shakes[i];
            shake.Age += Clock.Delta;
            shakes[i] = shake;
            if (shake.IsOver)
            {
                shakes.RemoveAt(i);
                continue;
            }

            // Each axis reads the noise at a different offset, so that all axes move independently.
            var time = shake.NoiseStart + shake.Age * shake.Roughness;
            offset += new Vector3(Noise(time), Noise(time + 31), Noise(time + 67))
                * (shake.FadeFactor * shake.Magnitude * UnitsPerMagnitude);
            eulerAngles += new Vector3(Noise(time + 103), Noise(time + 151), Noise(time + 199))
                * (shake.FadeFactor * shake.Magnitude * DegreesPerMagnitude);
        }

        var restRotation = Quaternion.Euler(RestEulerAngles);
        Transform.SetPositionAndRotation(RestPosition + restRotation * offset, restRotation * Quaternion.Euler(eulerAngles));
        displaced = shakes.Count > 0;
    }

    /// <summary>Smooth noise between -1 and 1 that never quite repeats.</summary>
    private static float Noise(float time) => (MathF.Sin(time * 2.1f) + MathF.Sin(time * 3.7f + 1.3f) + MathF.Sin(time * 5.9f + 4.1f)) / 3;
}
