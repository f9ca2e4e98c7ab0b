using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Core;

/// <summary>Billboard: rotates its object to face a camera. For signs, texts and flat effects.</summary>
public sealed class LookAtCamera : Component
{
    [Stored] private Camera? camera;

    /// <summary>If null or destroyed, the main camera is used.</summary>
    public Camera? Camera
    {
        get => camera;
        set => camera = value;
    }

    protected override void Update()
    {
        var viewer = camera is { IsAlive: true } ? camera : Camera.Main;
        if (viewer is not null) Transform.Rotation = Quaternion.LookRotation(Transform.Position - viewer.Transform.Position);
    }
}
