using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>A trigger volume that reports every ball that enters or leaves, once for each of the ball's colliders.</summary>
public abstract class EntityTrigger : Component
{
    protected virtual void OnEnter(GameEntity entity) { }
    protected virtual void OnExit(GameEntity entity) { }

    protected override void OnTriggerEnter(Collider other)
    {
        if (other.GetComponent<GameEntity>() is { } entity) OnEnter(entity);
    }

    protected override void OnTriggerExit(Collider other)
    {
        if (other.GetComponent<GameEntity>() is { } entity) OnExit(entity);
    }
}
