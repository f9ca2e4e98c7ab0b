/*
 * Hands a figure's limbs over between an animator and physics. Awake collects the child colliders,
 * the bodies and their local poses, and UpdateRagdoll switches them together whenever
 * RagdollActive is set. Turning the ragdoll on leaves the limbs where the animation had them;
 * turning it off restores the collected poses.
 */
using Rollendra.Engine.Physics;
using Rollendra.Engine.Tweens;

namespace Rollendra.Game.Objects;

/// <summary>Switches a jointed figure between its animation and a ragdoll.</summary>
public sealed class RagdollController : Component
{
    /// <summary>Set by the template.</summary>
    public Animator animator = null!;

    [Stored] private bool ragdollActive;
    private List<Collider> childrenColliders = [];
    private List<Rigidbody> childrenRigidbody = [];
    private List<(Vector3 Position, Quaternion Rotation)> restingPoses = [];

    public bool RagdollActive
    {
        get => ragdollActive;
        set
        {
            // If set before Awake, the value reaches only the animator, because the lists are
            // still empty; Awake then applies it to the limbs.
            ragdollActive = value;
            UpdateRagdoll(value);
        }
    }

    protected override void Awake()
    {
        childrenColliders = GetComponentsInChildren<Collider>();
        childrenRigidbody = GetComponentsInChildren<Rigidbody>();
        // Recorded before UpdateRagdoll can release the limbs, and in the order of
        // childrenRigidbody, because Zip later pairs bodies and poses by position.
        restingPoses = childrenRigidbody.ConvertAll(body => (body.Transform.LocalPosition, body.Transform.LocalRotation));
        UpdateRagdoll(ragdollActive);
    }

    public void SetVelocity(Vector3 velocity)
    {
        foreach (var body in childrenRigidbody)
        {
            body.AngularVelocity = Vector3.Zero;
            body.Velocity = velocity;
        }
    }

    /// <summary>Activates physics for the limbs, or resets them to their resting poses for the animation.</summary>
    private void UpdateRagdoll(bool active)
    {
        animator.Enabled = !active;
        foreach (var collider in childrenColliders) collider.Enabled = active;
        foreach (var (body, pose) in childrenRigidbody.Zip(restingPoses))
        {
            body.DetectCollisions = active;
            body.IsKinematic = !active;
            if (active) continue;
            body.Transform.LocalPosition = pose.Position;
            body.Transform.LocalRotation = pose.Rotation;
        }
    }
}
