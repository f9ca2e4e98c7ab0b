using Rollendra.Engine.Graphics;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>Creates the cameras of a level from a template that has a <see cref="Follow"/> component.</summary>
public static class PlayerCameras
{
    /// <summary>Creates a camera that follows one ball.</summary>
    public static Camera CreateFollowing(string template, GameEntity ball)
    {
        var root = TemplateRegistry.Create(template);
        var hook = root.AddComponent<HookCameraToEntity>();
        hook.FollowCamera = root.GetComponent<Follow>()!;
        hook.Entity = ball;
        return root.GetComponent<Camera>()!;
    }

    /// <summary>Creates a camera that doesn't move and looks at the target.</summary>
    public static Camera CreateStatic(string template, Vector3 target)
    {
        var root = TemplateRegistry.Create(template);
        var follow = root.GetComponent<Follow>()!;
        follow.targetPosition = target;
        follow.SmoothFollow = false;
        return root.GetComponent<Camera>()!;
    }

    /// <summary>Creates a camera that keeps several balls in view. The caller has to set its <see cref="SeeAllCamera.Targets"/>.</summary>
    public static SeeAllCamera CreateShared(string template)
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
