using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Objects;

/// <summary>Whether an axis is given in world space or in the object's local space.</summary>
public enum Space { World, Self }

/// <summary>Rotates its object continuously.</summary>
public sealed class RotateAround : Component
{
    public Vector3 Axis;

    /// <summary>In degrees per second.</summary>
    public float Speed;
    public Space Space = Space.Self;

    protected override void Start() => MeshRenderer.MarkAsMoving(Transform);

    protected override void Update()
    {
        var turn = Quaternion.AngleAxis(Speed * Clock.Delta, Axis);
        if (Space == Space.Self) Transform.LocalRotation = (Transform.LocalRotation * turn).Normalized;
        else Transform.Rotation = (turn * Transform.Rotation).Normalized;
    }
}
