using Rollendra.Engine.App;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Graphics;

/// <summary>Shakes the camera on the same object around its resting pose.</summary>
public sealed class CameraShaker : Component
{
    private const float UnitsOfWay = 0.06f;
    private const float DegreesOfTurn = 0.3f;

    private readonly List<Shake> shakes = [];
    private bool displaced;

    /// <summary>Where the camera stood when the shaking began, unless the code that moves the camera sets another resting pose.</summary>
    public Vector3 RestPosition { get; set; }
    public Vector3 RestEulerAngles { get; set; }

    private record struct Shake(float Magnitude, float Roughness, float FadeIn, float FadeOut, float Age, float Seed);

    /// <summary>Starts a shake that grows during the fade-in and then dies away. Several shakes add up.</summary>
    public void ShakeOnce(float magnitude, float roughness, float fadeIn, float fadeOut)
    {
        if (!displaced)
        {
            RestPosition = Transform.Position;
            RestEulerAngles = Transform.EulerAngles;
        }

        shakes.Add(new Shake(magnitude, roughness, fadeIn, fadeOut, 0, shakes.Count * 17.3f + (float)Clock.Time % 100));
    }

    /// <summary>Puts the camera back before anybody moves it on; otherwise each frame's shake would add to the last one's.</summary>
    protected override void Update()
    {
        if (displaced) Transform.SetPositionAndRotation(RestPosition, Quaternion.Euler(RestEulerAngles));
    }

    protected override void AfterUpdate()
    {
        if (shakes.Count == 0 && !displaced) return;
        var (way, turn) = (Vector3.Zero, Vector3.Zero);
        for (var i = shakes.Count - 1; i >= 0; i--)
        {
            var shake = shakes[i];
            shake.Age += Clock.Delta;
            shakes[i] = shake;
            if (shake.Age >= shake.FadeIn + shake.FadeOut)
            {
                shakes.RemoveAt(i);
                continue;
            }

            var strength = shake.Age < shake.FadeIn ? shake.Age / shake.FadeIn : 1 - (shake.Age - shake.FadeIn) / shake.FadeOut;
            var time = shake.Seed + shake.Age * shake.Roughness;
            way += new Vector3(Wave(time), Wave(time + 31), Wave(time + 67)) * (strength * shake.Magnitude * UnitsOfWay);
            turn += new Vector3(Wave(time + 103), Wave(time + 151), Wave(time + 199)) * (strength * shake.Magnitude * DegreesOfTurn);
        }

        var rest = Quaternion.Euler(RestEulerAngles);
        Transform.SetPositionAndRotation(RestPosition + rest * way, rest * Quaternion.Euler(turn));
        displaced = shakes.Count > 0;
    }

    /// <summary>Smooth noise between -1 and 1 that never quite repeats.</summary>
    private static float Wave(float time) => (MathF.Sin(time * 2.1f) + MathF.Sin(time * 3.7f + 1.3f) + MathF.Sin(time * 5.9f + 4.1f)) / 3;
}
