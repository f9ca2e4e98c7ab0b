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
    private const int MaxTouches = 500;

    private readonly Dictionary<Ball, SceneObject?[]> playerBuffers = [];
    private Vector3? playerPos;
    private int fixedFrameIndex;

    /// <summary>The pivot's original rotation, to which it returns. If its ground has turned since, that turn is added.</summary>
    private Quaternion restRotation = Quaternion.Identity;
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
    public BezierCurve SpeedProgression { get; set; } = StraightLine();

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

    /// <summary>Makes the platform a child of its pivot, so that it tilts with it.</summary>
    protected override void Start()
    {
        if (Origin == null) return;
        var pivot = Origin!.Transform;
        restRotation = pivot.Rotation;
        ground = new MovingGround(pivot.Parent);

        // If another component moves the platform, its path stays as it is in the world. It must not tilt with the pivot.
        GetComponent<TranslateData>()?.KeepGround();
        if (!pivot.IsChildOf(Transform)) Transform.SetParent(pivot);
        MeshRenderer.MarkAsMoving(pivot);
    }

    /// <summary>Finds the middle of the balls that stand on the platform.</summary>
    protected override void PhysicsStep()
    {
        // In a long frame with several physics steps, turn between them too; otherwise the platform would jerk and throw balls off.
        if (Clock.FurtherSteps > 0) Turn(Clock.StepLength);
        if (GameManager.Instance?.GameplayManager is not { } game) return;
        var sum = Vector3.Zero;
        var count = 0;
        foreach (var player in game.Players)
        {
            if (player == null || player.GetComponent<Ball>() is not { } ball) continue;
            var touchedPlatforms = RecordTouch(ball);
            if (!IsOftenEnoughHere(touchedPlatforms)) continue;
            sum += ball.Transform.Position;
            count++;
        }

        playerPos = count > 0 ? sum / count : null;
        fixedFrameIndex++;
    }

    /// <summary>Remembers on which platform the ball stands in this step, and returns all that are remembered.</summary>
    private SceneObject?[] RecordTouch(Ball ball)
    {
        if (!playerBuffers.TryGetValue(ball, out var touched))
            playerBuffers[ball] = touched = new SceneObject?[Math.Clamp(TouchBufferSize, 1, MaxTouches)];

        // Don't count a ball that broke or vanished: its GroundedObject is still the one from that moment.
        var floor = ball.Running ? ball.GroundedObject : null;
        touched[fixedFrameIndex % touched.Length] = floor?.GetComponentInParent<Wobbly>()?.SceneObject;
        return touched;
    }

    private bool IsOftenEnoughHere(SceneObject?[] touchedPlatforms)
    {
        var stepsHere = 0;
        foreach (var platform in touchedPlatforms)
            if (ReferenceEquals(platform, SceneObject)) stepsHere++;
        return stepsHere / (float)touchedPlatforms.Length >= TouchThreshold;
    }

    /// <summary>Turns the pivot for the part of the frame in which no physics step has done it.</summary>
    protected override void Update() => Turn(Clock.Delta - Clock.FurtherSteps * Clock.StepLength);

    /// <summary>Tilts the platform towards the balls, or back if there are none, as far as its speed allows in this time.</summary>
    private void Turn(float seconds)
    {
        if (Origin == null) return;
        var pivot = Origin!.Transform;
        var level = ground.CarryRotation(restRotation);
        var target = Active && playerPos is { } ballsCenter ? TiltTowards(ballsCenter) * level : level;

        // When physics steps have turned a pivot with a rigidbody, its Transform lags a little behind, so take the body's rotation.
        var current = Clock.FurtherSteps > 0 && pivot.GetComponent<Rigidbody>() is { } body ? body.Rotation : pivot.Rotation;
        var angleLeft = Quaternion.Angle(current, target);
        if (angleLeft > 0) pivot.Rotation = Quaternion.Slerp(current, target, Math.Clamp(RotateSpeed * seconds / angleLeft, 0, 1));
    }

    /// <summary>The rotation from level to the tilt that the balls cause.</summary>
    private Quaternion TiltTowards(Vector3 ballsCenter)
    {
        var pivot = Origin!.Transform;
        var towardsBalls = ballsCenter - pivot.Position;
        if (LockToAxis) towardsBalls = towardsBalls.ProjectOnPlane(ground.CarryOffset(AxisLock)).Normalized;

        var lean = Vector3.Up.Angle(towardsBalls) * PlayerPlatformAngleRatio;
        var leanFraction = (lean - MinAngle) / (MaxAngle - MinAngle);
        var tilt = float.IsNaN(leanFraction) ? 0 : MaxAngle * Math.Clamp(TiltFraction(leanFraction), 0, 1);
        var axis = Vector3.Cross(pivot.Parent.Unmirror(Vector3.Up), pivot.Parent.Unmirror(towardsBalls));
        return tilt > 0 ? Quaternion.AngleAxis(tilt, axis) : Quaternion.Identity;
    }

    /// <summary>If the curve has no height at this point, this logs a warning and replaces the curve by a straight line.</summary>
    private float TiltFraction(float leanFraction)
    {
        try
        {
            return SpeedProgression.Evaluate(leanFraction, CurveResolution);
        }
        catch (Exception error) when (error is InvalidOperationException or IndexOutOfRangeException)
        {
            EngineLog.Warning($"The speed progression of [{Name}] doesn't run from left to right.");
            SpeedProgression = StraightLine();
            return leanFraction;
        }
    }

    private static BezierCurve StraightLine() => new([new BezierPoint(Vector3.Zero), new BezierPoint(new Vector3(1, 1, 0))]);
}
