using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;

namespace Rollendra.Game.Objects;

/// <summary>A heavy ball that patrols a circle and charges at marbles that come near.</summary>
public sealed class BowlingBall : Controller
{
    private const float IdleSpeed = 7.5f, AgroSpeed = 20;
    private const float RespawnTime = 10;
    private const float LineWidth = 0.0625f;

    /// <summary>Set by the template.</summary>
    public FallingSound fallingSound = null!;
    public Transform center = null!;
    public EnemyGraph fsmGraph = null!;

    [Stored] private bool fallingEnabled = true;
    private Vector3 initialPosition;
    private GameEntity entity = null!;

    [BuilderField][DrawPath(Color = "0xff0000")][field: Stored] public float PatrolRadius { get; set; } = 2;

    /// <summary>The ball notices a marble within this distance.</summary>
    [BuilderField][field: Stored] public float IdleRadius { get; set; } = 3;

    /// <summary>The ball gives up the chase when the marble is farther away than this.</summary>
    [BuilderField][field: Stored] public float AgroRadius { get; set; } = 6;

    [BuilderField][field: Stored] public bool Respawn { get; set; } = true;

    [BuilderField]
    public bool FallingSound
    {
        get => fallingEnabled;
        set => fallingSound.EnableSound = fallingEnabled = value;
    }

    [Draw] public GizmoData DrawAgroRadius() => DrawRadius(AgroRadius, Color.Rgb(0xFF0000), "AGRO");

    [Draw] public GizmoData DrawIdleRadius() => DrawRadius(IdleRadius, Color.Rgb(0x00FF00), "IDLE");

    private GizmoData DrawRadius(float radius, Color color, string label)
    {
        var averageScale = Transform.LocalScale.Sum() / 3;
        return new GizmoData(GizmoType.Circle, new()
        {
            ["radius"] = radius,
            ["color"] = color.WithAlpha(0.8f),
            ["local position"] = Transform.LocalPosition,
            ["label"] = label,
            ["width"] = averageScale * LineWidth,
        });
    }

    protected override void Start() => fsmGraph.BeginWithLevel(SetUp);

    /// <summary>Puts the settings on the blackboard, from which the AI reads them.</summary>
    private void SetUp()
    {
        var blackboard = fsmGraph.Blackboard;
        blackboard.Set("idleRadius", IdleRadius);
        blackboard.Set("agroRadius", AgroRadius);
        blackboard.Set("idleSpeed", IdleSpeed);
        blackboard.Set("agroSpeed", AgroSpeed);
        blackboard.Set("patrolCenter", center.Position);
        blackboard.Set("patrolRadius", PatrolRadius);

        initialPosition = Transform.Position;
        entity = GetComponent<GameEntity>()!;
        entity.OnEntityKilled += Vanish;
    }

    private void Vanish(Vector3 force)
    {
        SceneObject.Active = false;

        // Wait without an owner: waits are cancelled when their owner becomes inactive, and this ball just did.
        if (Respawn) Routines.After(null, Wait.RealSeconds(RespawnTime), ComeBack);
    }

    private void ComeBack()
    {
        if (!IsAlive || entity.Alive) return;
        entity.Revive(new ReturnPoint(initialPosition, Vector3.Down));
    }
}
