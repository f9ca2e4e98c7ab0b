using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>What hits do to a ball: nothing, a sound, dizziness, or its end.</summary>
public sealed class BreakableBall : Component
{
    /// <summary>Never breaks; for developers.</summary>
    public bool Unbreakable;
    public bool CanBeDizzy = true;

    /// <summary>The impulses from which a hit can be heard, makes the ball dizzy, and breaks it. At a mass of 1 they are speeds.</summary>
    public float minImpact = 7;
    public float stunImpact = 10;
    public float maximalImpact = 16;

    /// <summary>The fraction of a hard hit's impulse that throws the ball back.</summary>
    public float elasticity = 0.8f;

    private readonly HashSet<InvincibleZone> invincibleZones = [];
    private Vector3 hardestHit;
    private float hardestHitBounce;
    private Gravity gravity = null!;
    private Rigidbody rb = null!;
    private GameEntity entity = null!;

    /// <summary>Kept in a field, because a new delegate in each physics step would allocate memory.</summary>
    private Action reactToHardestHit = null!;

    /// <summary>The break limit inside invincible zones.</summary>
    public float? ForceOverride { get; private set; }
    public bool? DizzyEffectOverride { get; private set; }

    /// <summary>How hard the hit was that last broke the ball.</summary>
    public float LastImpact { get; private set; }

    /// <summary>Raised for a hit that can be heard, with its direction and its power: 1 if the hit makes the ball dizzy.</summary>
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

    /// <summary>The part of a push that points against gravity: positive for a landing, negative for a hit from above.</summary>
    public float GravityImpact(Vector3 force) => Vector3.Dot(force.Normalized, -gravity.Direction) * force.Length;

    /// <summary>Breaks the ball, makes it dizzy or does nothing to it, depending on how hard it was hit.</summary>
    /// <param name="returned">The fraction of the hit that a bouncy surface has already thrown back.</param>
    public void CheckImpact(Vector3 impulse, float returned = 0)
    {
        var impact = GravityImpact(impulse);
        var rebound = impulse * MathF.Max(0, elasticity - returned);
        if (impact >= BreakingImpact)
        {
            rb.AddForce(rebound, ForceMode.Impulse);
            ShatterWithCheck(impulse);
        }
        else if ((DizzyEffectOverride ?? CanBeDizzy) && impact >= stunImpact)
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

    /// <summary>Breaks the ball if the push is hard enough.</summary>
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

    /// <summary>Puts the ball at rest when it comes back, and forgets earlier hits.</summary>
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
