namespace Rollendra.Game.Objects;

/// <summary>Lies below the track and kills the balls that fall into it.</summary>
public sealed class DeathZone : EntityTrigger
{
    protected override void OnEnter(GameEntity entity)
    {
        // A ball on its way down may pass several zones.
        if (entity.Alive) entity.Kill();
    }
}
