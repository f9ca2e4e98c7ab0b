using Rollendra.Engine.Graphics;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>Moves a shared camera back until it shows all living balls, and starts the fog at their distance.</summary>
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

    protected override void Update()
    {
        var positions = players.Where(player => player.Alive).Select(player => player.Transform.Position).ToArray();
        if (positions.Length == 0 || Camera.Main is not { } camera) return;

        var middle = positions.Aggregate(Vector3.Zero, (sum, position) => sum + position) / positions.Length;
        var height = Spread(positions, camera.Transform.Up);
        var width = Spread(positions, camera.Transform.Right);

        // A view of this width is also high enough for all balls.
        var viewWidth = MathF.Max(height * camera.Aspect, width);

        // Half the vertical field of view, in radians. In wide windows, the horizontal one is greater, so the view is wider than necessary
        // and leaves a margin around the balls.
        var halfAngle = camera.FieldOfView * MathF.PI / 360;
        var distance = MathF.Max(viewWidth * 0.5f / MathF.Tan(halfAngle), minCameraDistance);

        var follow = GetComponent<Follow>()!;
        follow.Offset = follow.Offset.Normalized * distance;
        follow.targetPosition = middle;
        MoveFogTo(Vector3.Distance(camera.Transform.Position, middle));
    }

    /// <summary>Starts the fog at this distance without changing its length.</summary>
    private static void MoveFogTo(float distance)
    {
        var length = Atmosphere.FogEnd - Atmosphere.FogStart;
        Atmosphere.FogEnd = length + distance;
        Atmosphere.FogStart = distance;
    }

    /// <summary>Returns the distance between the outermost positions along a direction.</summary>
    private static float Spread(Vector3[] positions, Vector3 direction)
    {
        var distances = positions.Select(position => Vector3.Dot(position, direction));
        return distances.Max() - distances.Min();
    }
}
