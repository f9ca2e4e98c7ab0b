using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>The dust that a ball stirs up: a little behind it while it rolls, and a ring where it lands. In water, there is none.</summary>
public sealed class BallDust : Component
{
    private const float MinRollSpeed = 2, PuffsPerUnit = 1.4f;

    /// <summary>Minimum Y of a hit's normal to count as a landing. Allows slopes of up to about 45 degrees.</summary>
    private const float MinLandingNormalY = 0.7f;

    /// <summary>Distance of the dust below the ball's centre, as a fraction of the radius.</summary>
    private const float TrailDepth = 0.75f, LandingDepth = 0.85f;

    /// <summary>The ball is dry again this long after it has left the water, in seconds.</summary>
    private const float DryingTime = 0.1f;

    public string trailPrefab = "";
    public string landingPrefab = "";

    private Ball ball = null!;
    private Rigidbody rb = null!;
    private ParticleSystem trail = null!;
    private double lastTimeInWater = double.NegativeInfinity;

    private bool IsWet => Clock.Time - lastTimeInWater < DryingTime;

    protected override void Awake()
    {
        ball = GetComponent<Ball>()!;
        rb = GetComponent<Rigidbody>()!;
        trail = TemplateRegistry.Create(trailPrefab).GetComponent<ParticleSystem>()!;
        trail.Emission = false;
        GetComponent<BreakableBall>()!.OnContact += StirUpRing;
    }

    protected override void Update()
    {
        var speed = rb.Velocity.Length;
        trail.Transform.Position = Transform.Position + Vector3.Down * (ball.Radius * TrailDepth);
        trail.Emission = ball.Grounded && speed > MinRollSpeed && !IsWet;
        trail.Rate = speed * PuffsPerUnit;
    }

    /// <summary>Called in every physics step while the ball is in water.</summary>
    public void StayInWater() => lastTimeInWater = Clock.Time;

    private void StirUpRing(Vector3 hitDirection, float power)
    {
        if (hitDirection.y < MinLandingNormalY || IsWet) return;

        // On a slope, a level ring would cut into the ground.
        var ring = TemplateRegistry.Create(landingPrefab).Transform;
        ring.Position = Transform.Position - hitDirection * (ball.Radius * LandingDepth);
        ring.Rotation = Quaternion.FromToRotation(Vector3.Up, hitDirection);
    }

    protected override void OnDisable() => trail.Emission = false;

    protected override void OnDestroy() => DestroyLater(trail.SceneObject);
}
