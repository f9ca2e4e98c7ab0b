using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>A mark on the floor that shows where a machine strikes. Hidden if there is no floor nearby.</summary>
public sealed class FloorMark : Component
{
    /// <summary>Height above the floor, which prevents z-fighting.</summary>
    public const float Lift = 0.02f;

    private const float SearchHeight = 0.75f;

    protected override void Start()
    {
        var up = Transform.Up;
        var reach = SearchHeight * MathF.Abs(Transform.LossyScale.y);
        if (!Casts.Ray(Transform.Position + up * reach, -up, out var floor, 2 * reach, 1u << Layers.Ground))
        {
            SceneObject.Active = false;
            return;
        }

        Transform.Position = floor.Point + floor.Normal * Lift;
        Transform.Rotation = Quaternion.FromToRotation(up, floor.Normal) * Transform.Rotation;
    }
}
