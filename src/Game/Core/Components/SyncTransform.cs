namespace Rollendra.Game.Core;

/// <summary>Gives its object the position, rotation or scale of another one, without making it a child of that object.</summary>
public sealed class SyncTransform : Component
{
    /// <summary>When the values are copied. The numbers are stored in levels.</summary>
    public enum SyncMode { EveryFrame, EveryPhysicsStep, AfterFrame }

    [Stored] private Transform? target;
    [Stored] private Vector3 positionOffset;
    [Stored] private Vector3 rotationOffset;
    [Stored] private SyncMode mode;

    public bool syncPosition;
    public bool syncRotation;

    /// <summary>Copies the rotation relative to the parent. The angles that aren't selected below become 0.</summary>
    public bool syncLocalRotation;
    public bool syncLocalRotationX = true, syncLocalRotationY = true, syncLocalRotationZ = true;

    /// <summary>Copies the target's scale in the world.</summary>
    public bool syncScale;

    public Transform? Target
    {
        get => target;
        set => SetAndSync(ref target, value);
    }

    /// <summary>Along the axes of the world.</summary>
    public Vector3 PositionOffset
    {
        get => positionOffset;
        set => SetAndSync(ref positionOffset, value);
    }

    /// <summary>In degrees, added to the target's angles.</summary>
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

    /// <summary>Copies the chosen parts of the target's pose.</summary>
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

        if (syncScale) Transform.LocalScale = from.LossyScale;
    }
}
