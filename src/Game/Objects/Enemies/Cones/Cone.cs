namespace Rollendra.Game.Objects;

/// <summary>A traffic cone on legs: it walks its path, gets in the way of marbles, and plays dead when they are close.</summary>
public sealed class Cone : Component
{
    private const int PathSteps = 10;

    public BezierCurve path = CurveUtils.ToCurve(CurveUtils.Scale(CurveUtils.CircleXZ, 4), closed: false);
    public float idleSpeed = 1;
    public float agroSpeed = 3;

    /// <summary>The cone notices a marble within this distance.</summary>
    public float idleRadius = 5;

    /// <summary>The cone forgets the marble when it is farther away than this.</summary>
    public float agroRadius = 8;

    /// <summary>The cone ducks when the marble is within this distance.</summary>
    public float hideRadius = 2.5f;

    /// <summary>Set by the template.</summary>
    public EnemyGraph graph = null!;

    private SceneObject? marker;

    protected override void Start() => graph.BeginWithLevel(SetUp);

    /// <summary>Puts the settings on the blackboard, from which the AI reads them.</summary>
    private void SetUp()
    {
        var blackboard = graph.Blackboard;
        marker = new SceneObject("Path Target");
        blackboard.Set("target", marker);
        blackboard.Set("idleRadius", idleRadius);
        blackboard.Set("agroRadius", agroRadius);
        blackboard.Set("hideRadius", hideRadius);
        blackboard.Set("path", graph.InWorld(path, PathSteps));
        blackboard.Set("idleSpeed", idleSpeed);
        blackboard.Set("agroSpeed", agroSpeed);
    }

    protected override void OnDestroy() => DestroyLater(marker);
}
