using Rollendra.Engine.Graphics;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>Moves a shared camera back until it shows all living balls, and has the fog begin at their distance.</summary>
public sealed class FollowAllPlayers : Component
{
    [Stored] private GameEntity[] players = [];
    [Stored] private float minCameraDistance;

    public GameEntity[] Players
    {
        set => players = value;
    }

    public float MinCameraDistance
    {
        set => minCameraDistance = value;
    }

    /// <summary>Moves the camera so far back that all living players are in view.</summary>
    protected override void Update()
    {
        var positions = players.Where(player => player.Alive).Select(player => player.Transform.Position).ToArray();
        if (positions.Length == 0 || Camera.Main is not { } camera) return;

        var middle = positions.Aggregate(Vector3.Zero, (sum, position) => sum + position) / positions.Length;
        var height = Spread(positions, camera.Transform.Up);
        var width = Spread(positions, camera.Transform.Right);

        // Half the field of view, converted to radians.
        var halfAngle = camera.FieldOfView * MathF.PI / 360;
        var distance = MathF.Max(MathF.Max(height * camera.Aspect, width) * 0.5f / MathF.Tan(halfAngle), minCameraDistance);

        var follow = GetComponent<Follow>()!;
        follow.Offset = follow.Offset.Normalized * distance;
        follow.targetPosition = middle;
        var fogLength = Atmosphere.FogEnd - Atmosphere.FogStart;
        var distanceToMiddle = Vector3.Distance(camera.Transform.Position, middle);
        Atmosphere.FogEnd = fogLength + distanceToMiddle;
        Atmosphere.FogStart = distanceToMiddle;
    }

    /// <summary>The distance between the outermost positions along a direction, such as the camera's right.</summary>
    private static float Spread(Vector3[] positions, Vector3 direction)
    {
        var distances = positions.Select(position => Vector3.Dot(position, direction));
        return distances.Max() - distances.Min();
    }
}
