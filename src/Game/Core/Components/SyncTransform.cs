namespace Rollendra.Game.Core;

/// <summary>Copies the position, rotation or scale of another object, which doesn't have to be its parent.</summary>
public sealed class SyncTransform : Component
{
    /// <summary>When the values are copied. AfterFrame runs after the updates of all other objects.</summary>
    public enum SyncMode { EveryFrame, EveryPhysicsStep, AfterFrame }

    [Stored] private Transform? target;
    [Stored] private Vector3 positionOffset;
    [Stored] private Vector3 rotationOffset;
    [Stored] private SyncMode mode;

    public bool syncPosition;
    public bool syncRotation;

    /// <summary>Copies the local rotation. Axes that are disabled below are reset to 0.</summary>
    public bool syncLocalRotation;
    public bool syncLocalRotationX = true, syncLocalRotationY = true, syncLocalRotationZ = true;

    /// <summary>Copies the world scale of the target. Only correct if no parent of this object is scaled.</summary>
    public bool syncScale;

    public Transform? Target
    {
        get => target;
        set => SetAndSync(ref target, value);
    }

    /// <summary>In world space.</summary>
    public Vector3 PositionOffset
    {
        get => positionOffset;
        set => SetAndSync(ref positionOffset, value);
    }

    /// <summary>Euler angles in degrees, added to those of the target.</summary>
    public Vector3 RotationOffset
    {
        get => rotationOffset;
        set => SetAndSync(ref rotationOffset, value);
    }

    public SyncMode Mode
    {
        get => mode;
        set => SetAndSync(ref mode, value);
    }

    protected override void Update()
    {
        if (mode == SyncMode.EveryFrame) Sync();
    }

    protected override void PhysicsStep()
    {
        if (mode == SyncMode.EveryPhysicsStep) Sync();
    }

    protected override void AfterUpdate()
    {
        if (mode == SyncMode.AfterFrame) Sync();
    }

    private void SetAndSync<T>(ref T field, T value)
    {
        field = value;
        Sync();
    }

    private void Sync()
    {
        if (target is not { IsAlive: true } from) return;
        if (syncPosition) Transform.Position = from.Position + positionOffset;
        if (syncRotation) Transform.Rotation = Quaternion.Euler(from.EulerAngles + rotationOffset);
        if (syncLocalRotation)
        {
            var angles = from.LocalEulerAngles + rotationOffset;
            Transform.LocalRotation = Quaternion.Euler(
                syncLocalRotationX ? angles.x : 0,
                syncLocalRotationY ? angles.y : 0,
                syncLocalRotationZ ? angles.z : 0);
        }

        // There's no setter for the world scale, so this assumes that no parent of this object is scaled.
        if (syncScale) Transform.LocalScale = from.LossyScale;
    }
}
