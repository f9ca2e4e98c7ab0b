using Rollendra.Engine.Graphs;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>A bowling ball patrols a circle. When it notices a marble, it hops, slows down for a moment, and charges.</summary>
public sealed class BowlingBallGraph : EnemyGraph
{
    private const float WindUp = 0.6f;
    private const float HopSpeed = 6;

    /// <summary>Cost in the level's budget. Higher than for other enemies, because in a heap all bowling balls may touch.</summary>
    protected override int Weight => 500;

    /// <summary>Builds the states and the conditions that lead from one to the next. Returns the first state.</summary>
    protected override State Build()
    {
        var body = GetComponent<Rigidbody>()!;
        var center = Variable<Vector3>("patrolCenter");
        var radius = Variable<float>("patrolRadius");

        // Steering towards this point brakes the ball.
        var pointBehind = Parameter<Vector3>.From(() => Transform.Position - body.Velocity);
        var patrol = State("Patrol",
            new SetGameEntitySpeed { speed = Variable<float>("idleSpeed") },
            new GetCircleLocation { center = center, patrolRadius = radius, location = Location },
            new SetControllerDirection { target = Location },
            WatchForEnemy("idleRadius"));
        var notice = State("Notice",
        [
            .. Alert("!", Color.Rgb(0xFFC445)),
            new Call(Hop),
            new SetGameEntitySpeed { speed = Variable<float>("agroSpeed") },
            new SetControllerDirection { target = pointBehind },
        ]);
        var chase = State("Chase",
            WatchForEnemy("agroRadius"),
            LocateEnemy(predict: true),
            new SetControllerDirection { target = Location });

        notice.After(WindUp, chase);
        chase.When(HasLostEnemy, patrol);
        return patrol.When(SeesEnemy, notice);

        void Hop()
        {
            if (GetComponent<Ball>()!.Grounded) body.AddForce(-GetComponent<Gravity>()!.Direction * HopSpeed, ForceMode.VelocityChange);
        }
    }
}
