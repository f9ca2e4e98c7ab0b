using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Tweens;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>Carries a ball down into an arena, releases it, and then fades out. Each platform is used only once.</summary>
public sealed class Platform : Component
{
    private const float FadeTime = 0.2f;

    /// <summary>How far the platform descends, relative to its parent.</summary>
    public float Distance = 7.5f;
    public float DescentTime = 1;

    /// <summary>Seconds between the release of the ball and the start of the fade-out.</summary>
    public float BreakTime = 0.5f;

    /// <summary>The visible part of the platform.</summary>
    public Transform Block = null!;

    private Transform? previousParent;
    private Transform target = null!;
    private CollisionDetectionMode prevMode;

    /// <param name="callback">Invoked after the platform has faded out.</param>
    public void SetTarget(Transform target, Action? callback = null) => CarryDown(target, callback).Forget();

    /// <summary>Carries the ball down, releases it, and removes the platform.</summary>
    private async Task CarryDown(Transform target, Action? callback)
    {
        target.Position = GetComponentInChildren<Checkpoint>()!.GetCenterPositionInCheckpoint(target.GetComponent<Collider>()!);
        GrabTarget(target);
        await AnimateDescent();

        // The level may have been closed during the animation.
        if (!IsAlive) return;

        ReleaseTarget();
        await AnimateBreak();
        if (!IsAlive) return;

        DestroyLater(SceneObject);
        callback?.Invoke();
    }

    /// <summary>Attaches the ball to the platform, and makes it kinematic until it is released.</summary>
    public void GrabTarget(Transform target)
    {
        this.target = target;
        var body = target.GetComponent<Rigidbody>()!;
        previousParent = target.Parent;
        prevMode = body.CollisionDetection;
        body.CollisionDetection = CollisionDetectionMode.Discrete;
        body.IsKinematic = true;
        body.Interpolation = BodyInterpolation.None;
        target.SetParent(Transform);
    }

    public void ReleaseTarget()
    {
        target.SetParent(previousParent);
        var body = target.GetComponent<Rigidbody>()!;

        // Discard the velocity that the player built up by steering during the descent.
        body.Velocity = Vector3.Zero;
        body.IsKinematic = false;
        body.CollisionDetection = prevMode;
        body.Interpolation = BodyInterpolation.Interpolate;
    }

    public Task AnimateDescent() => Transform.TweenLocalHeight(-Distance, DescentTime).Eased(Ease.OutCubic).OwnedBy(this).Finished;

    public Task AnimateBreak()
    {
        var materials = Block.GetComponent<MeshRenderer>()!.Materials;
        foreach (var material in materials) material.SetupMaterialWithBlendMode(MaterialExtensions.Mode.Fade);
        return materials.DOFade(0, FadeTime).Eased(Ease.Linear).Delayed(BreakTime).OwnedBy(this).Finished;
    }
}
