/*
 * Each collision that ends with a game entity replaces the remembered one and its time, and the
 * age is checked only on reading, so no timer has to run.
 */
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Remembers for two seconds which ball bumped into this one last.</summary>
public sealed class LastTouch : Component
{
    private const float MemorySeconds = 2;

    private GameEntity? other;
    private double contactEnd;

    /// <summary>
    /// After a contact that ended at 10 s, this returns the ball until just before 12 s, and null
    /// from then on.
    /// </summary>
    public GameEntity? LastContact => Clock.Time < contactEnd + MemorySeconds ? other : null;

    public void DeleteLastContact() => other = null;

    protected override void OnCollisionExit(Collision collision)
    {
        if (collision.Collider.GetComponent<GameEntity>() is not { } ball) return;
        other = ball;
        contactEnd = Clock.Time;
    }
}
