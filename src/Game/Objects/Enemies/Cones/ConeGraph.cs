using Rollendra.Engine.Graphs;

namespace Rollendra.Game.Objects;

/// <summary>A cone walks, notices a marble, runs to where the marble will pass, and hides there until it has gone by.</summary>
public sealed class ConeGraph : EnemyGraph
{
    private const float NoticeTime = 0.4f, LookBackTime = 0.4f;
    private const float TurningSpeed = 420;

    /// <summary>How far beyond the hiding radius a marble must be before the cone gets up. Otherwise it would bob up and down.</summary>
    private const float Caution = 0.75f;

    /// <summary>Builds the states and the conditions that lead from one to the next. Returns the first state.</summary>
    protected override State Build()
    {
        var path = Variable<List<Vector3>>("path");
        var index = Variable<int>("path index");
        var marker = Variable<SceneObject?>("target");
        var hideRadius = Variable<float>("hideRadius");
        var preyPosition = Parameter<Vector3>.From(() => Enemy.Value!.Transform.Position);
        var walk = State("Walk", [.. WalkPath(Variable<float>("idleSpeed"), toAndFro: false), WatchForEnemy("idleRadius")]);
        var notice = State("Notice",
        [
            .. Alert("!", Color.Rgb(0xFFC445)),
            LocateEnemy(),
            new RotateTowardsPosition { target = Location, speed = 12, flat = true },
        ]);
        var run = State("Run",
            WatchForEnemy("agroRadius"),
            LocateEnemy(ahead: true),
            Pursue(Variable<float>("agroSpeed"), TurningSpeed, maxSlope: 0),
            new StayOnGround());
        var hide = State("Hide", new Hold<bool>(Variable<bool>("hidden"), true), WatchForEnemy("agroRadius"));
        var lookBack = State("Look back",
            new PickClosestEntryPath { path = path, pathIndex = index },
            new PathToTarget { target = marker, path = path, pathIndex = index },
            new RotateTowardsPosition { target = Parameter<Vector3>.From(() => marker.Value!.Transform.Position), speed = 8, flat = true });

        var isClose = new CheckDistanceToLocation { checkTarget = preyPosition, distance = hideRadius };
        var isFarAgain = new CheckDistanceToLocation
        {
            checkTarget = preyPosition,
            checkType = CompareMethod.GreaterThan,
            distance = Parameter<float>.From(() => hideRadius.Value + Caution),
        };

        notice.After(NoticeTime, run);
        run.When(HasLostEnemy, lookBack).When(isClose, hide);
        hide.When(HasLostEnemy, lookBack).When(isFarAgain, run);
        lookBack.After(LookBackTime, walk);
        return walk.When(SeesEnemy, notice);
    }
}
