/*
 * Changes the friction of a ball's collider on entry, and sets it to full grip, not to its earlier
 * value, on exit.
 */
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>A volume in which balls have a different friction.</summary>
public sealed class FrictionZone : PreciseTrigger<GameEntity>
{
    /// <summary>
    /// Read when a ball enters, so a later change doesn't reach balls already inside.
    /// </summary>
    [field: Stored] public float Friction { get; set; }

    protected override void OnEnter(GameEntity entity) => SetFriction(entity, Friction);

    protected override void OnExit(GameEntity entity) => SetFriction(entity, Surface.FullGrip);

    protected override void OnDisable() => ReleaseOccupants();

    private static void SetFriction(GameEntity entity, float friction)
    {
        if (entity.GetComponent<Collider>() is not { } collider) return;
        collider.Surface.StaticFriction = collider.Surface.DynamicFriction = friction;
    }
}
