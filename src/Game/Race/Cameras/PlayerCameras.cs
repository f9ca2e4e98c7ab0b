using Rollendra.Engine.Graphics;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>Makes the cameras that show a level, all from the template of a camera that follows a target.</summary>
public static class PlayerCameras
{
    /// <summary>A camera that follows one ball.</summary>
    public static Camera Chasing(string template, GameEntity ball)
    {
        var root = TemplateRegistry.Create(template);
        var hook = root.AddComponent<HookCameraToEntity>();
        hook.FollowCamera = root.GetComponent<Follow>()!;
        hook.Entity = ball;
        return root.GetComponent<Camera>()!;
    }

    /// <summary>A camera that looks at one point.</summary>
    public static Camera Resting(string template, Vector3 target)
    {
        var root = TemplateRegistry.Create(template);
        var follow = root.GetComponent<Follow>()!;
        follow.targetPosition = target;
        follow.SmoothFollow = false;
        return root.GetComponent<Camera>()!;
    }

    /// <summary>Shows several balls, from the same direction as <see cref="Chasing"/> shows one. The caller has to set them.</summary>
    public static SeeAllCamera Shared(string template)
    {
        var root = TemplateRegistry.Create(template);
        var follow = root.GetComponent<Follow>()!;
        var shared = root.GetOrAddComponent<SeeAllCamera>();
        shared.Camera = root.GetComponent<Camera>()!;
        shared.LookDirection = -follow.Offset;
        shared.MinDistance = 10;
        shared.BufferDistance = 4;
        shared.FogLength = Atmosphere.FogEnd - Atmosphere.FogStart;
        EngineObject.DestroyNow(follow);
        return shared;
    }
}
