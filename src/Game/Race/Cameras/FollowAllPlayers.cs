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

    protected override void Update()
    {
        var seen = players.Where(player => player.Alive).Select(player => player.Transform.Position).ToArray();
        if (seen.Length == 0 || Camera.Main is not { } camera) return;

        var middle = seen.Aggregate(Vector3.Zero, (sum, place) => sum + place) / seen.Length;
        var (right, up) = (camera.Transform.Right, camera.Transform.Up);
        var height = Spread(seen, up);
        var width = Spread(seen, right);
        var slope = MathF.Tan(camera.FieldOfView * MathF.PI / 360);
        var distance = MathF.Max(MathF.Max(height * camera.Aspect, width) * 0.5f / slope, minCameraDistance);

        var follow = GetComponent<Follow>()!;
        follow.Offset = follow.Offset.Normalized * distance;
        follow.targetPosition = middle;
        var start = Vector3.Distance(camera.Transform.Position, middle);
        Atmosphere.FogEnd = Atmosphere.FogEnd - Atmosphere.FogStart + start;
        Atmosphere.FogStart = start;
    }

    /// <summary>The distance between the outermost positions along a direction, such as the camera's right.</summary>
    private static float Spread(Vector3[] places, Vector3 along)
    {
        var all = places.Select(place => Vector3.Dot(place, along));
        return all.Max() - all.Min();
    }
}
