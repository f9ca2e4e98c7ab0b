using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>A mark on the floor that shows where a machine strikes. It is hidden if there is no floor close to it.</summary>
public sealed class FloorMark : Component
{
    /// <summary>The height above the floor, without which the floor would show through.</summary>
    public const float Lift = 0.02f;

    private const float SearchHeight = 0.75f;

    /// <summary>Lays the mark flat on the floor, or hides it if there is no floor.</summary>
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
