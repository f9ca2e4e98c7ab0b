using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>A volume in which balls have a different grip.</summary>
public sealed class FrictionZone : PreciseTrigger<GameEntity>
{
    [field: Stored] public float Friction { get; set; }

    protected override void OnEnter(GameEntity entity) => SetGrip(entity, Friction);

    protected override void OnExit(GameEntity entity) => SetGrip(entity, Surface.FullGrip);

    protected override void OnDisable() => ReleaseOccupants();

    private static void SetGrip(GameEntity entity, float friction)
    {
        if (entity.GetComponent<Collider>() is not { } collider) return;
        collider.Surface.StaticFriction = collider.Surface.DynamicFriction = friction;
    }
}
