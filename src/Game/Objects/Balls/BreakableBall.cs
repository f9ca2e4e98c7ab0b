using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Decides what a hit does to a ball: nothing, a sound, dizziness, or breaking it.</summary>
public sealed class BreakableBall : Component
{
    /// <summary>A cheat for developers.</summary>
    public bool Unbreakable;
    public bool CanBeDizzy = true;

    /// <summary>Smallest impulse that makes a sound. Marbles have a mass of 1, so their impulses are changes of speed.</summary>
    public float minImpact = 7;

    /// <summary>Smallest impulse that makes the ball dizzy.</summary>
    public float stunImpact = 10;

    /// <summary>Smallest impulse that breaks the ball.</summary>
    public float maximalImpact = 16;

    /// <summary>Fraction of the impulse with which the ball bounces off after a hard hit.</summary>
    public float elasticity = 0.8f;

    private readonly HashSet<InvincibleZone> invincibleZones = [];
    private Vector3 hardestHit;
    private float hardestHitBounce;
    private Gravity gravity = null!;
    private Rigidbody rb = null!;
    private GameEntity entity = null!;

    /// <summary>Cached delegate, to avoid an allocation in each physics step.</summary>
    private Action reactToHardestHit = null!;

    /// <summary>Replaces <see cref="maximalImpact"/> while the ball is in an invincible zone. Null elsewhere.</summary>
    public float? ForceOverride { get; private set; }
    public bool? DizzyEffectOverride { get; private set; }

    /// <summary>Strength of the impact that last broke the ball.</summary>
    public float LastImpact { get; private set; }

    /// <summary>
    /// Raised for audible hits with their direction and power. The power is 0 at <see cref="minImpact"/> and grows with the impulse, also
    /// beyond 1. Hits that make the ball dizzy always have a power of 1.
    /// </summary>
    public event Action<Vector3, float>? OnContact;

    private float BreakingImpact => ForceOverride ?? maximalImpact;

    protected override void Awake()
    {
        gravity = GetComponent<Gravity>()!;
        rb = GetComponent<Rigidbody>()!;
        entity = GetComponent<GameEntity>()!;
        reactToHardestHit = ReactToHardestHit;
        entity.OnEntityRevived += Reconstruct;
    }

    // The collisions of a step are reported after PhysicsStep, so the hardest hit is only known at the end of the step.
    protected override void PhysicsStep() => After(Wait.EndOfStep, reactToHardestHit);

    protected override void OnCollisionEnter(Collision collision) => RememberIfHardest(collision);

    protected override void OnCollisionStay(Collision collision) => RememberIfHardest(collision);

    /// <summary>Only the hardest contact of a step counts: the floor under a rolling ball must not hide the wall that it hits.</summary>
    private void RememberIfHardest(Collision collision)
    {
        var impulse = collision.ComputeImpulse(rb.Mass);
        if (impulse.LengthSquared >= hardestHit.LengthSquared) (hardestHit, hardestHitBounce) = (impulse, collision.Bounce);
    }

    private void ReactToHardestHit()
    {
        var hit = hardestHit;
        hardestHit = Vector3.Zero;
        if (hit != Vector3.Zero) CheckImpact(hit, hardestHitBounce);
    }

    /// <summary>Returns the component of an impulse against gravity: positive for a landing, negative for a hit from above.</summary>
    public float GravityImpact(Vector3 force) => Vector3.Dot(force.Normalized, -gravity.Direction) * force.Length;

    /// <summary>Breaks the ball, makes it dizzy or does nothing to it, depending on how hard it was hit.</summary>
    /// <param name="bounce">How much the surface has already thrown the ball back, as a fraction of the impulse.</param>
    public void CheckImpact(Vector3 impulse, float bounce = 0)
    {
        // Only the part of a hit against gravity, as in a landing, can break the ball or make it dizzy. Walls just make a sound.
        var landingImpact = GravityImpact(impulse);
        var rebound = impulse * MathF.Max(0, elasticity - bounce);
        if (landingImpact >= BreakingImpact)
        {
            // The shards inherit the ball's velocity, so let it bounce off first.
            rb.AddForce(rebound, ForceMode.Impulse);
            ShatterWithCheck(impulse);
        }
        else if ((DizzyEffectOverride ?? CanBeDizzy) && landingImpact >= stunImpact)
        {
            rb.AddForce(rebound, ForceMode.Impulse);
            entity.ApplyEffect("Dizzy");
            OnContact?.Invoke(impulse.Normalized, 1);
        }
        else if (impulse.Length >= minImpact)
        {
            OnContact?.Invoke(impulse.Normalized, (impulse.Length - minImpact) / (stunImpact - minImpact));
        }
    }

    /// <summary>Breaks the ball if the impulse against gravity is at least <see cref="BreakingImpact"/>.</summary>
    public void ShatterWithCheck(Vector3 force)
    {
        if (GravityImpact(force) >= BreakingImpact) ShatterBall(force);
    }

    public void ShatterBall(Vector3 force)
    {
        if (Unbreakable) return;
        LastImpact = GravityImpact(force);
        entity.Kill(force);
        SceneObject.Active = false;
    }

    /// <summary>Resets speed, rotation and earlier hits when the ball is revived.</summary>
    public void Reconstruct()
    {
        hardestHit = Vector3.Zero;
        rb.Velocity = rb.AngularVelocity = Vector3.Zero;
        rb.Rotation = Quaternion.Identity;
    }

    public void VisitZone(InvincibleZone zone)
    {
        invincibleZones.Add(zone);
        RecalculateInvincible();
    }

    public void LeaveZone(InvincibleZone zone)
    {
        invincibleZones.Remove(zone);
        RecalculateInvincible();
    }

    private void RecalculateInvincible()
    {
        var isInZone = invincibleZones.Count > 0;
        ForceOverride = isInZone ? invincibleZones.Max(zone => zone.MaxForce) : null;
        DizzyEffectOverride = isInZone ? invincibleZones.Any(zone => zone.EnableDizzyEffect) : null;
        if (GetComponent<TerminalVelocity>() is { } terminalVelocity)
            terminalVelocity.Enabled = !invincibleZones.Any(zone => zone.IgnoreTerminalVelocity);
    }
}
