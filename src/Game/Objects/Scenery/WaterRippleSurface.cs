using Rollendra.Engine.Audio;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Water that shows a ring and plays a splash where something falls in.</summary>
public sealed class WaterRippleSurface : Component
{
    private const float Lift = 0.01f;

    /// <summary>The distance of a ring's centre from the edges of the water. A ring that reaches further has almost faded.</summary>
    private const float Margin = 1;

    /// <summary>The template of a ring.</summary>
    public string WaterRipplePrefab = "";
    public AudioClip? Splash;

    protected override void OnTriggerEnter(Collider other)
    {
        // A marble that rolls in from the side is still beside the water.
        var offset = Transform.InverseTransformDirection(other.Transform.Position - Transform.Position);
        var size = Transform.LossyScale;
        var inside = new Vector3(KeepInside(offset.x, size.x), offset.y, KeepInside(offset.z, size.z));
        var onSurface = (Transform.Position + Transform.TransformDirection(inside)).SetY(Transform.Position.y + Lift);
        TemplateRegistry.Create(WaterRipplePrefab).Transform.Position = onSurface;
        if (Splash is not null) Utils.PlayEffect(Splash, onSurface);
    }

    protected override void OnTriggerStay(Collider other) => other.GetComponent<BallDust>()?.StayInWater();

    private static float KeepInside(float offset, float width)
    {
        var limit = MathF.Max(MathF.Abs(width) / 2 - Margin, 0);
        return Math.Clamp(offset, -limit, limit);
    }
}
