using Rollendra.Engine.Graphs;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Keeps the agent upright and on the ground while other tasks move it over slopes and steps.</summary>
public sealed class StayOnGround : ActionTask
{
    private const float MaxStepDepth = 2;

    public static readonly uint Ground = Layers.Mask(Layers.Ground);

    protected override void OnUpdate()
    {
        if (Casts.Ray(Transform.Position + Vector3.Up, Vector3.Down, out var hit, 1 + MaxStepDepth, Ground)) Transform.Position = hit.Point;

        // An agent that looks straight up or down has no horizontal direction.
        var ahead = Transform.Forward.SetY(0).Normalized;
        if (ahead.LengthSquared > 0) Transform.Rotation = Quaternion.LookRotation(ahead);
    }
}
