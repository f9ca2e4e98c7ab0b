using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>A sign that shows where a machine strikes. It lies down on the floor near it, and is left out where there is none.</summary>
public sealed class FloorMark : Component
{
    /// <summary>Above the floor, or that would show through.</summary>
    public const float Lift = 0.02f;

    private const float Search = 0.75f;

    protected override void Start()
    {
        var up = Transform.Up;
        var reach = Search * MathF.Abs(Transform.LossyScale.y);
        if (!Casts.Ray(Transform.Position + up * reach, -up, out var floor, 2 * reach, 1u << Layers.Ground))
        {
            SceneObject.Active = false;
            return;
        }

        Transform.Position = floor.Point + floor.Normal * Lift;
        Transform.Rotation = Quaternion.FromToRotation(up, floor.Normal) * Transform.Rotation;
    }
}
