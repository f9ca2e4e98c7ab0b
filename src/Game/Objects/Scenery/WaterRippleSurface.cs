using Rollendra.Engine.Audio;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Water that shows a ring and plays a splash where something falls in.</summary>
public sealed class WaterRippleSurface : Component
{
    private const float Lift = 0.01f;

    /// <summary>The template of a ring.</summary>
    public string WaterRipplePrefab = "";
    public AudioClip? Splash;

    protected override void OnTriggerEnter(Collider other)
    {
        var onSurface = other.Transform.Position.SetY(Transform.Position.y + Lift);
        TemplateRegistry.Create(WaterRipplePrefab).Transform.Position = onSurface;
        if (Splash is not null) Utils.PlayEffect(Splash, onSurface);
    }
}
