namespace Rollendra.Game.Objects;

/// <summary>Chases the nearest ball of another team and brakes before edges.</summary>
public sealed class ComputerController : Controller
{
    private const float Eagerness = 0.6f;

    /// <summary>More than 1, so that a ball that already rolls straight towards its target is still driven on.</summary>
    private const float Overshoot = 1.1f;

    /// <summary>
    /// Below this speed, a ball at an edge turns towards its target if there is no drop on that way, instead of braking. Otherwise it would
    /// only tremble in a corner, where there is an edge on each side.
    /// </summary>
    private const float CrawlingSpeed = 0.5f;

    private List<Transform> targets = [];

    /// <summary>How far to the side of the target the ball aims, as a fraction of the distance to it.</summary>
    public float Slant { get; set; }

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
        // In a long frame with several physics steps, steer between them too; otherwise the ball would seldom push anybody down.
        if (Clock.FurtherSteps > 0) Steer();
    }

    protected override void Update() => Steer();

    private void Steer()
    {
        var towardsTarget = DirectionToNearestTarget();
        var canTurn = rb.Velocity.Length < CrawlingSpeed && !LeadsOffTheEdge(towardsTarget);
        var mustBrake = !canTurn && IsGoingOfTheEdge();
        ball.Direction = mustBrake ? -HorizontalDirection(rb.Velocity) : towardsTarget;
    }

    /// <summary>Where to steer to get at the nearest ball of another team; zero if there is none.</summary>
    private Vector3 DirectionToNearestTarget()
    {
        var here = Transform.Position;
        var nearest = targets.Where(target => target != null).MinBy(target => Vector3.Distance(target.Position, here));
        if (nearest is null) return Vector3.Zero;

        var straight = HorizontalDirection(nearest.Position - here);
        var slanted = straight + Vector3.Cross(straight, Vector3.Up) * Slant;

        // The ball's own direction is subtracted, so that the ball also counters its movement to the side.
        return (slanted * Overshoot - rb.Velocity.Normalized).Normalized * Eagerness;
    }

    private static Vector3 HorizontalDirection(Vector3 vector) => vector.SetY(0).Normalized;
}
