using Rollendra.Engine.Graphs;

namespace Rollendra.Game.Objects;

/// <summary>Keeps looking for the nearest ball of another team within reach.</summary>
public sealed class GetClosestEnemy : ActionTask<GameEntity>
{
    public required Variable<List<GameEntity>?> entities;
    public required Variable<float> radius;
    public required Variable<GameEntity?> enemy;

    protected override void OnUpdate()
    {
        enemy.Value = null;
        if (entities.Value is not { } all) return;

        var nearest = float.PositiveInfinity;
        foreach (var other in all)
        {
            if (!IsOpponent(other)) continue;
            var distance = other.Transform.Position.Distance(Transform.Position);
            var isInReach = distance <= radius.Value;
            if (!isInReach || distance >= nearest) continue;
            nearest = distance;
            enemy.Value = other;
        }
    }

    /// <summary>Ignores broken and hidden balls. Otherwise enemies would keep waiting at the place where a ball broke.</summary>
    private bool IsOpponent(GameEntity other) => other is { Running: true, Alive: true, Controllable: true } && other.Team != Agent.Team;
}
