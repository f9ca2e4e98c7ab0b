using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Tweens;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>The lift on which a ball comes down into an arena. It carries one ball, once, and fades away.</summary>
public sealed class Platform : Component
{
    private const float FadeTime = 0.2f;

    /// <summary>How far the lift sinks below its parent.</summary>
    public float Distance = 7.5f;
    public float DescentTime = 1;

    /// <summary>How long the lift stays after it has let the ball go.</summary>
    public float BreakTime = 0.5f;

    /// <summary>The visible part of the lift.</summary>
    public Transform Block = null!;

    private Transform? previousParent;
    private Transform target = null!;
    private CollisionDetectionMode prevMode;

    /// <param name="callback">Runs when the lift is gone.</param>
    public void SetTarget(Transform target, Action? callback = null) => Lower(target, callback).Forget();

    /// <summary>Takes the ball down, lets it go, and removes the lift.</summary>
    private async Task Lower(Transform target, Action? callback)
    {
        target.Position = GetComponentInChildren<Checkpoint>()!.GetCenterPositionInCheckpoint(target.GetComponent<Collider>()!);
        GrabTarget(target);
        await AnimateDescent();
        if (this == null) return;

        ReleaseTarget();
        await AnimateBreak();
        if (this == null) return;

        DestroyLater(SceneObject);
        callback?.Invoke();
    }

    /// <summary>Ties the ball to the lift. Until its release, it isn't moved by physics.</summary>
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

        // Otherwise the speed that the player built up by steering on the way down would be released at once.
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
