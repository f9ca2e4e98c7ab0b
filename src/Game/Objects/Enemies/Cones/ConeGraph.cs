using Rollendra.Engine.Graphs;

namespace Rollendra.Game.Objects;

/// <summary>A cone walks, notices a marble, runs to where the marble will pass, and hides there until it has gone by.</summary>
public sealed class ConeGraph : EnemyGraph
{
    private const float NoticeTime = 0.4f, LookBackTime = 0.4f;

    /// <summary>How fast the cone turns to a marble that it has noticed, and back to its path. Higher is faster.</summary>
    private const float NoticeTurnSpeed = 12, LookBackTurnSpeed = 8;

    /// <summary>How fast the cone turns while it runs, in degrees per second.</summary>
    private const float RunTurnSpeed = 420;

    /// <summary>How far beyond the hiding radius a marble must be before the cone gets up. Keeps it from bobbing up and down.</summary>
    private const float GetUpMargin = 0.75f;

    /// <summary>Builds the states and the conditions that lead from one to the next. Returns the first state.</summary>
    protected override State Build()
    {
        var path = Variable<List<Vector3>>("path");
        var index = Variable<int>("path index");
        var pathMarker = Variable<SceneObject?>("target");
        var markerPosition = Parameter<Vector3>.From(() => pathMarker.Value!.Transform.Position);
        var hideRadius = Variable<float>("hideRadius");
        var enemyPosition = Parameter<Vector3>.From(() => Enemy.Value!.Transform.Position);
        var walk = State("Walk", [.. WalkPath(Variable<float>("idleSpeed"), backAndForth: false), WatchForEnemy("idleRadius")]);
        var notice = State("Notice",
        [
            .. Alert("!", Color.Rgb(0xFFC445)),
            LocateEnemy(),
            new RotateTowardsPosition { target = Location, speed = NoticeTurnSpeed, flat = true },
        ]);
        var run = State("Run",
            WatchForEnemy("agroRadius"),
            LocateEnemy(predict: true),
            Pursue(Variable<float>("agroSpeed"), RunTurnSpeed, extraDrop: 0),
            new StayOnGround());
        var hide = State("Hide", new Hold<bool>(Variable<bool>("hidden"), true), WatchForEnemy("agroRadius"));

        // Stands still and turns towards the path. The "Walk" state then returns to it.
        var lookBack = State("Look back",
            new PickClosestEntryPath { path = path, pathIndex = index },
            new PathToTarget { target = pathMarker, path = path, pathIndex = index },
            new RotateTowardsPosition { target = markerPosition, speed = LookBackTurnSpeed, flat = true });

        var isClose = new CheckDistanceToLocation { checkTarget = enemyPosition, distance = hideRadius };
        var isFarAgain = new CheckDistanceToLocation
        {
            checkTarget = enemyPosition,
            checkType = CompareMethod.GreaterThan,
            distance = Parameter<float>.From(() => hideRadius.Value + GetUpMargin),
        };

        notice.After(NoticeTime, run);
        run.When(HasLostEnemy, lookBack).When(isClose, hide);
        hide.When(HasLostEnemy, lookBack).When(isFarAgain, run);
        lookBack.After(LookBackTime, walk);
        return walk.When(SeesEnemy, notice);
    }
}
