namespace Rollendra.Game.Objects;

/// <summary>Chases the nearest ball of another team and brakes before edges.</summary>
public sealed class ComputerController : Controller
{
    private const float Eagerness = 0.6f;

    /// <summary>Factor for the direction to the target, from which the current direction is then subtracted.</summary>
    private const float Overshoot = 1.1f;

    /// <summary>
    /// Balls brake at edges. Below this speed, they steer towards their target instead, if that direction is safe. Otherwise they would get
    /// stuck in corners, between two edges.
    /// </summary>
    private const float CrawlingSpeed = 0.5f;

    private List<Transform> targets = [];

    /// <summary>How far to the side of the target the ball aims, as a fraction of the distance to it.</summary>
    public float AimOffset { get; set; }

    protected override void Start()
    {
        var entity = GetComponent<GameEntity>()!;
        targets = [.. SceneManager.FindAllByTag(Tags.Actor)
            .Select(item => item.GetComponent<GameEntity>())
            .Where(other => other != null && other != entity && other!.Team != entity.Team)
            .Select(other => other!.Transform)];
    }

    protected override void PhysicsStep()
    {
        // Update steers once per frame. At low frame rates, a frame has several physics steps: steer in the others too, or the ball reacts
        // so late that it hardly ever pushes anybody off the arena.
        if (Clock.ExtraSteps > 0) Steer();
    }

    protected override void Update() => Steer();

    private void Steer()
    {
        var towardsTarget = DirectionToNearestTarget();
        var canTurn = rb.Velocity.Length < CrawlingSpeed && !LeadsOffTheEdge(towardsTarget);
        var mustBrake = !canTurn && IsGoingOfTheEdge();
        ball.Direction = mustBrake ? -HorizontalDirection(rb.Velocity) : towardsTarget;
    }

    /// <summary>Returns the direction in which to steer towards the nearest ball of another team, or zero if there is none.</summary>
    private Vector3 DirectionToNearestTarget()
    {
        var here = Transform.Position;
        var nearest = targets.Where(target => target != null).MinBy(target => Vector3.Distance(target.Position, here));
        if (nearest is null) return Vector3.Zero;

        // Aim slightly past the target: two computer players that head straight for each other would push for ever.
        var straight = HorizontalDirection(nearest.Position - here);
        var slanted = straight + Vector3.Cross(straight, Vector3.Up) * AimOffset;

        // Subtract the current direction, to also stop sideways movement. Without the factor, nothing would be left when the ball already
        // rolls straight towards its target.
        var correction = slanted * Overshoot - rb.Velocity.Normalized;
        return correction.Normalized * Eagerness;
    }

    private static Vector3 HorizontalDirection(Vector3 vector) => vector.SetY(0).Normalized;
}
