using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Graphs;
using Rollendra.Game.Blocks;
using Rollendra.Game.Race;

namespace Rollendra.Game.Objects;

/// <summary>The AI of an enemy that watches the balls in play. It is disabled until the level has loaded.</summary>
public abstract class EnemyGraph : StateMachine, IReservesForItself
{
    /// <summary>Path points beyond this are ignored: no level is that large, and floats are too imprecise there.</summary>
    private const float MaxCoordinate = 1e6f;

    /// <summary>Played when the enemy notices a ball.</summary>
    public AudioClip? alertSound;

    /// <summary>Cost of the enemy in the level's budget.</summary>
    protected virtual int Weight => 100;

    BudgetKind IReservesForItself.ReservedKind => BudgetKind.SimulatedPoints;

    /// <summary>The ball that the enemy has noticed, or null.</summary>
    protected Variable<GameEntity?> Enemy => field ??= Variable<GameEntity?>("enemy");

    /// <summary>The position that the enemy heads for.</summary>
    protected Variable<Vector3> Location => field ??= Variable<Vector3>("location");

    /// <summary>Starts the AI once the level has loaded. Deactivates the enemy instead if it exceeds the level's budget.</summary>
    /// <param name="fillBlackboard">Called before the AI starts, to put the enemy's settings on the blackboard.</param>
    public void BeginWithLevel(Action fillBlackboard)
    {
        if (GameManager.Instance is not { } game) return;
        var fitsBudget = LevelBudget.Current.TryReserve(this, BudgetKind.SimulatedPoints, Weight);
        if (fitsBudget) game.OnLevelLoadedAutoTrigger += Begin;
        else SceneObject.Active = false;

        void Begin(Data.Level level)
        {
            game.OnLevelLoadedAutoTrigger -= Begin;
            if (!IsAlive) return;
            fillBlackboard();

            // Share the live list instead of a copy: balls are also added and removed later, for example in the main menu's level.
            Blackboard.Set("entities", game.GameplayManager!.Players);
            Enabled = true;
        }
    }

    /// <summary>Converts a curve from local space to points in world space.</summary>
    public List<Vector3> InWorld(BezierCurve curve, int stepsPerSegment)
    {
        if (!LevelBudget.Current.TryReserve(this, BudgetKind.Triangles, (double)curve.pointCount * stepsPerSegment)) return [];
        var points = curve.ApproximatePoints(stepsPerSegment, clean: false);
        return [.. points.Select(Transform.TransformPoint).Where(point => point.Length < MaxCoordinate)];
    }

    protected bool SeesEnemy() => Enemy.Value is not null;

    protected bool HasLostEnemy() => Enemy.Value is null;

    /// <summary>Keeps setting <see cref="Enemy"/> to the nearest ball within a radius, or to null.</summary>
    /// <param name="radius">The name of a variable.</param>
    protected ActionTask WatchForEnemy(string radius) =>
        new GetClosestEnemy { entities = Variable<List<GameEntity>?>("entities"), radius = Variable<float>(radius), enemy = Enemy };

    /// <summary>Keeps setting <see cref="Location"/> to the enemy's current or predicted position.</summary>
    protected ActionTask LocateEnemy(bool predict = false) =>
        new GetEnemyLocation { enemy = Enemy, location = Location, compensateForVelocity = predict, endAction = false };

    /// <summary>Plays a sound, and shows a symbol that faces the camera of the player who was noticed.</summary>
    protected ActionTask[] Alert(string symbol, Color color)
    {
        var camera = Variable<Camera?>("camera");
        return
        [
            new Call(() => camera.Value = Enemy.Value?.Camera),
            new ShowAlertSymbol { worldTextPrefab = Variable<string>("world text"), camera = camera, symbol = symbol, color = color },
            Play(alertSound),
        ];
    }

    protected ActionTask Play(AudioClip? clip) => new Call(() =>
    {
        if (clip != null) Utils.PlayEffect(clip!, Transform.Position);
    });

    /// <summary>Walks along the path in the variable "path", in a loop or back and forth.</summary>
    protected ActionTask[] WalkPath(Parameter<float> speed, Parameter<bool> backAndForth)
    {
        var path = Variable<List<Vector3>>("path");
        var index = Variable<int>("path index");
        return
        [
            new PickClosestEntryPath { path = path, pathIndex = index },
            new FollowPath
            {
                path = path,
                pathIndex = index,
                speed = speed,
                loop = true,
                patrol = backAndForth,

                // Stay on the ground instead of at the height of the path.
                clamp = true,
                pathTarget = Location,
            },
            new RotateTowardsPosition { target = Location, speed = 10, flat = true, continuous = true },
        ];
    }

    /// <summary>Keeps driving towards the <see cref="Location"/>.</summary>
    /// <param name="extraDrop">See <see cref="GetIntoPosition.MaxSlope"/>. With 0, the agent stops at drops of more than 1 unit.</param>
    protected ActionTask Pursue(Parameter<float> speed, Parameter<float> turning, Parameter<float> extraDrop) => new GetIntoPosition
    {
        Target = Location,
        Mask = StayOnGround.Ground,
        MaxSlope = extraDrop,
        MoveSpeed = speed,
        RotateSpeed = turning,

        // Negative, so that the task doesn't end when the agent faces its target.
        AngleDifference = -1,
    };
}
