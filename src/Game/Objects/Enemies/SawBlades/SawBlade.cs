using Rollendra.Engine.Graphs;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>A spinning blade that patrols a path, dashes at marbles and breaks all that it touches.</summary>
public sealed class SawBlade : Component
{
    private const int PathSteps = 30;
    private static readonly Vector3 cutForce = new(0, -20, 0);

    /// <summary>Set by the template.</summary>
    public EnemyGraph graph = null!;
    public Transform blade = null!;
    public string aboveEntityWorldTextPrefab = "";

    [Stored] private BezierCurve path = CurveUtils.ToCurve(CurveUtils.Scale(CurveUtils.CircleXZ, 4), closed: false);

    /// <summary>Raised when the blade has broken a ball.</summary>
    public event Action? OnCut;

    [BuilderField]
    [DrawPath(Color = "0xff0000")]
    public BezierCurve Path
    {
        get => path;
        set
        {
            path = value;
            Board.Set("path", graph.InWorld(path, PathSteps));
        }
    }

    /// <summary>Moves back and forth along the path instead of in a loop.</summary>
    [BuilderField] public bool Patrol { get => Board.Get<bool>("patrol"); set => Board.Set("patrol", value); }
    [BuilderField] public float IdleSpeed { get => Board.Get<float>("idle speed"); set => Board.Set("idle speed", value); }
    [BuilderField] public float AgroSpeed { get => Board.Get<float>("agro speed"); set => Board.Set("agro speed", value); }

    /// <summary>The blade notices a marble within this distance.</summary>
    [BuilderField] public float IdleRadius { get => Board.Get<float>("idle radius"); set => Board.Set("idle radius", value); }

    /// <summary>The blade gives up the chase when the marble is farther away than this.</summary>
    [BuilderField] public float AgroRadius { get => Board.Get<float>("agro radius"); set => Board.Set("agro radius", value); }

    /// <summary>In degrees per second.</summary>
    [BuilderField] public float RotateSpeed { get => Board.Get<float>("rotate speed"); set => Board.Set("rotate speed", value); }

    /// <summary>The blade attacks marbles within this distance. A dash is up to twice as long.</summary>
    [BuilderField] public float AttackDistance { get => Board.Get<float>("attack distance"); set => Board.Set("attack distance", value); }
    [BuilderField] public float AttackSpeed { get => Board.Get<float>("attack speed"); set => Board.Set("attack speed", value); }

    /// <summary>Distance that a dash keeps from drops and walls.</summary>
    [BuilderField] public float EdgeOffset { get => Board.Get<float>("edge offset"); set => Board.Set("edge offset", value); }
    [BuilderField] public float MaxSlope { get => Board.Get<float>("max slope"); set => Board.Set("max slope", value); }

    /// <summary>Has no effect: the blade always breaks marbles. Kept because stored levels contain it.</summary>
    [BuilderField] public bool KillOnTouch { get => Board.Get<bool>("kill on touch"); set => Board.Set("kill on touch", value); }

    /// <summary>Keeps turning towards the marble while aiming.</summary>
    [BuilderField] public bool Track { get => Board.Get<bool>("track"); set => Board.Set("track", value); }

    /// <summary>Dashes to where the marble will be.</summary>
    [BuilderField] public bool Predict { get => Board.Get<bool>("predict"); set => Board.Set("predict", value); }

    /// <summary>In degrees per second.</summary>
    public float SpinSpeed => Board.Get<float>("spin speed");

    private Blackboard Board => graph.Blackboard;

    protected override void Awake() => Board.Set("world text", aboveEntityWorldTextPrefab);

    protected override void Start() => graph.BeginWithLevel(() => Path = path);

    protected override void Update() =>
        blade.LocalRotation = (blade.LocalRotation * Quaternion.AngleAxis(SpinSpeed * Clock.Delta, Vector3.Right)).Normalized;

    protected override void OnTriggerEnter(Collider other)
    {
        if (other.GetComponent<BreakableBall>() is not { } ball || other.GetComponent<GameEntity>() is { Alive: false }) return;
        ball.ShatterBall(cutForce);
        OnCut?.Invoke();
    }
}
