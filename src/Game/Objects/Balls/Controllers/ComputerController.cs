namespace Rollendra.Game.Objects;

/// <summary>Chases the nearest ball of another team and brakes before edges.</summary>
public sealed class ComputerController : Controller
{
    private const float Eagerness = 0.6f;

    /// <summary>Aims a little past the target, so that it is hit and not just reached.</summary>
    private const float Overshoot = 1.1f;

    /// <summary>Slower than this, a free way counts for more than the edge ahead: in a corner there is one on each side.</summary>
    private const float Crawl = 0.5f;

    private List<Transform> targets = [];

    /// <summary>How far it aims aside of the target, as a part of the way to it.</summary>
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
        // Steering once in a long frame, it would seldom push anybody down.
        if (Clock.FurtherSteps > 0) Steer();
    }

    protected override void Update() => Steer();

    private void Steer()
    {
        var way = Chase();
        var canTurn = rb.Velocity.Length < Crawl && !LeadsOffTheEdge(way);
        ball.Direction = canTurn || !IsGoingOfTheEdge() ? way : -Flat(rb.Velocity);
    }

    private Vector3 Chase()
    {
        var here = Transform.Position;
        var nearest = targets.Where(target => target != null).MinBy(target => Vector3.Distance(target.Position, here));
        if (nearest is null) return Vector3.Zero;
        var way = Flat(nearest.Position - here);
        return ((way + Vector3.Cross(way, Vector3.Up) * Slant) * Overshoot - rb.Velocity.Normalized).Normalized * Eagerness;
    }

    private static Vector3 Flat(Vector3 way) => way.SetY(0).Normalized;
}
