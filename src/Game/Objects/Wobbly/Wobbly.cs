using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Race;

namespace Rollendra.Game.Objects;

/// <summary>A platform that balances on a pivot and tilts towards the balls that stand on it.</summary>
public sealed class Wobbly : Component
{
    private const int CurveResolution = 30;

    /// <summary>Ten seconds of physics steps. More would be slow, because each step counts the whole buffer of every ball.</summary>
    private const int MostTouches = 500;

    private readonly Dictionary<Ball, SceneObject?[]> playerBuffers = [];
    private Vector3? playerPos;
    private int fixedFrameIndex;

    /// <summary>The pivot's original rotation, to which it returns. If its ground has turned since, that turn is added.</summary>
    private Quaternion rest = Quaternion.Identity;
    private MovingGround ground;

    [BuilderField][field: Stored] public bool Active { get; set; } = true;

    /// <summary>The pivot. The platform becomes its child.</summary>
    [BuilderField][field: Stored] public SceneObject? Origin { get; set; }

    /// <summary>
    /// The lean in degrees at which the platform begins to tilt. The lean is the angle between straight up and the line from the pivot to
    /// the middle of the balls.
    /// </summary>
    [BuilderField][field: Stored] public float MinAngle { get; set; }

    /// <summary>The lean at which the platform is fully tilted, and also the angle of that tilt.</summary>
    [BuilderField][field: Stored] public float MaxAngle { get; set; } = 15;

    [BuilderField(Min = 0, Max = 1, Format = "{0:P0}", Modifier = AttributeModifier.Slider)]
    [field: Stored] public float PlayerPlatformAngleRatio { get; set; } = 1;

    /// <summary>In degrees a second.</summary>
    [BuilderField][field: Stored] public float RotateSpeed { get; set; } = 90;

    /// <summary>Maps the lean from <see cref="MinAngle"/> to <see cref="MaxAngle"/> to the tilt, both as fractions from 0 to 1.</summary>
    [BuilderField]
    [field: Stored]
    public BezierCurve SpeedProgression { get; set; } = Straight();

    [BuilderField][field: Stored] public bool LockToAxis { get; set; }

    /// <summary>The only axis about which a locked platform tilts. It turns with the ground.</summary>
    [BuilderField][field: Stored] public Vector3 AxisLock { get; set; } = Vector3.Right;

    /// <summary>How many physics steps are remembered for each ball.</summary>
    [BuilderField][field: Stored] public int TouchBufferSize { get; set; } = 10;

    /// <summary>The fraction of the remembered steps in which a ball must have stood on this platform to count.</summary>
    [BuilderField(Min = 0, Max = 1, Format = "{0:F2}", Modifier = AttributeModifier.Slider)]
    [field: Stored] public float TouchThreshold { get; set; } = 0.1f;

    [BuilderField] public void Enable() => Active = true;

    [BuilderField] public void Disable() => Active = false;

    protected override void Start()
    {
        if (Origin == null) return;
        var pivot = Origin!.Transform;
        (rest, ground) = (pivot.Rotation, new MovingGround(pivot.Parent));

        // If the platform also travels, its way must not tilt with the pivot, which it may leave far behind.
        GetComponent<TranslateData>()?.KeepGround();
        if (!pivot.IsChildOf(Transform)) Transform.SetParent(pivot);
        MeshRenderer.MarkRestless(pivot);
    }

    protected override void PhysicsStep()
    {
        // In a long frame with several physics steps, turn between them too; otherwise the platform would jerk and throw balls off.
        if (Clock.FurtherSteps > 0) Turn(Clock.StepLength);
        if (GameManager.Instance?.GameplayManager is not { } game) return;
        var sum = Vector3.Zero;
        var count = 0;
        foreach (var player in game.Players)
        {
            if (player == null || player.GetComponent<Ball>() is not { } ball || !Counts(ball)) continue;
            sum += ball.Transform.Position;
            count++;
        }

        playerPos = count > 0 ? sum / count : null;
        fixedFrameIndex++;
    }

    private bool Counts(Ball ball)
    {
        if (!playerBuffers.TryGetValue(ball, out var touched))
            playerBuffers[ball] = touched = new SceneObject?[Math.Clamp(TouchBufferSize, 1, MostTouches)];

        // Don't count a ball that broke or vanished: its GroundedObject is still the one from that moment.
        var ground = ball.Running ? ball.GroundedObject : null;
        touched[fixedFrameIndex % touched.Length] = ground?.GetComponentInParent<Wobbly>()?.SceneObject;
        var here = 0;
        foreach (var platform in touched) here += ReferenceEquals(platform, SceneObject) ? 1 : 0;
        return here / (float)touched.Length >= TouchThreshold;
    }

    protected override void Update() => Turn(Clock.Delta - Clock.FurtherSteps * Clock.StepLength);

    private void Turn(float seconds)
    {
        if (Origin == null) return;
        var pivot = Origin!.Transform;
        var level = ground.CarryTurn(rest);
        var target = Active && playerPos is { } place ? TiltTowards(place) * level : level;

        // When physics steps have turned a pivot with a rigidbody, its Transform lags a little behind, so take the body's rotation.
        var now = Clock.FurtherSteps > 0 && pivot.GetComponent<Rigidbody>() is { } body ? body.Rotation : pivot.Rotation;
        var way = Quaternion.Angle(now, target);
        if (way > 0) pivot.Rotation = Quaternion.Slerp(now, target, Math.Clamp(RotateSpeed * seconds / way, 0, 1));
    }

    private Quaternion TiltTowards(Vector3 place)
    {
        var pivot = Origin!.Transform;
        var lean = place - pivot.Position;
        if (LockToAxis) lean = lean.ProjectOnPlane(ground.CarryWay(AxisLock)).Normalized;
        var part = (Vector3.Up.Angle(lean) * PlayerPlatformAngleRatio - MinAngle) / (MaxAngle - MinAngle);
        var tilt = float.IsNaN(part) ? 0 : MaxAngle * Math.Clamp(Progression(part), 0, 1);
        var axis = Vector3.Cross(pivot.Parent.Unmirror(Vector3.Up), pivot.Parent.Unmirror(lean));
        return tilt > 0 ? Quaternion.AngleAxis(tilt, axis) : Quaternion.Identity;
    }

    /// <summary>If the curve has no height at this point, this logs a warning and replaces the curve by a straight line.</summary>
    private float Progression(float part)
    {
        try
        {
            return SpeedProgression.Evaluate(part, CurveResolution);
        }
        catch (Exception error) when (error is InvalidOperationException or IndexOutOfRangeException)
        {
            EngineLog.Warning($"The speed progression of [{Name}] doesn't run from left to right.");
            SpeedProgression = Straight();
            return part;
        }
    }

    private static BezierCurve Straight() => new([new BezierPoint(Vector3.Zero), new BezierPoint(new Vector3(1, 1, 0))]);
}
