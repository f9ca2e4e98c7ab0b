using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Race;

namespace Rollendra.Game.Objects;

/// <summary>A platform that balances on a pivot and tilts towards the balls that stand on it.</summary>
public sealed class Wobbly : Component
{
    private const int CurveResolution = 30;

    /// <summary>Ten seconds of physics steps. More would be slow, because every step searches the whole buffer of every ball.</summary>
    private const int MaxTouches = 500;

    /// <summary>For each ball, the platforms on which it stood in the last physics steps. The arrays are ring buffers.</summary>
    private readonly Dictionary<Ball, SceneObject?[]> playerBuffers = [];

    /// <summary>The middle of the balls on this platform. Null if there are none.</summary>
    private Vector3? playerPos;
    private int fixedFrameIndex;

    /// <summary>The pivot's rotation without any tilt, in the space of <see cref="ground"/>.</summary>
    private Quaternion restRotation = Quaternion.Identity;
    private MovingGround ground;

    [BuilderField][field: Stored] public bool Active { get; set; } = true;

    /// <summary>The pivot. The platform becomes its child.</summary>
    [BuilderField][field: Stored] public SceneObject? Origin { get; set; }

    /// <summary>
    /// The ball angle at which the platform begins to tilt, in degrees. The ball angle lies between straight up and the line from the pivot
    /// to the middle of the balls.
    /// </summary>
    [BuilderField][field: Stored] public float MinAngle { get; set; }

    /// <summary>The ball angle at which the platform is fully tilted. It is then tilted by this angle, too.</summary>
    [BuilderField][field: Stored] public float MaxAngle { get; set; } = 15;

    [BuilderField(Min = 0, Max = 1, Format = "{0:P0}", Modifier = AttributeModifier.Slider)]
    [field: Stored] public float PlayerPlatformAngleRatio { get; set; } = 1;

    /// <summary>In degrees per second.</summary>
    [BuilderField][field: Stored] public float RotateSpeed { get; set; } = 90;

    /// <summary>Curve from the ball angle (x: 0 is MinAngle, 1 is MaxAngle) to the tilt (y: 0 is none, 1 is full).</summary>
    [BuilderField]
    [field: Stored]
    public BezierCurve SpeedProgression { get; set; } = StraightLine();

    [BuilderField][field: Stored] public bool LockToAxis { get; set; }

    /// <summary>The only axis about which the platform tilts if LockToAxis is set. It turns with the pivot's parent.</summary>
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

        // If the platform also has a mover, create the mover's coordinate space before the platform gets its new parent. Otherwise, the
        // mover's path would tilt with the pivot.
        GetComponent<TranslateData>()?.CreateGround();
        if (!pivot.IsChildOf(Transform)) Transform.SetParent(pivot);
        MeshRenderer.MarkAsMoving(pivot);
    }

    /// <summary>Updates the middle of the balls on the platform. In frames with several steps, also turns the platform.</summary>
    protected override void PhysicsStep()
    {
        // In a long frame with several physics steps, turn between them too; otherwise the platform would jerk and throw balls off.
        if (Clock.ExtraSteps > 0) Turn(Clock.StepLength);
        if (GameManager.Instance?.GameplayManager is not { } game) return;
        var sum = Vector3.Zero;
        var count = 0;
        foreach (var player in game.Players)
        {
            if (player == null || player.GetComponent<Ball>() is not { } ball) continue;
            var recentPlatforms = RecordTouch(ball);
            if (!CountsAsStandingHere(recentPlatforms)) continue;
            sum += ball.Transform.Position;
            count++;
        }

        playerPos = count > 0 ? sum / count : null;
        fixedFrameIndex++;
    }

    /// <summary>Records the platform on which the ball stands in this step. Returns the platforms of all recorded steps.</summary>
    private SceneObject?[] RecordTouch(Ball ball)
    {
        if (!playerBuffers.TryGetValue(ball, out var touched))
            playerBuffers[ball] = touched = new SceneObject?[Math.Clamp(TouchBufferSize, 1, MaxTouches)];

        // Don't count a ball that broke or vanished: its GroundedObject is still the one from that moment.
        var floor = ball.Running ? ball.GroundedObject : null;
        touched[fixedFrameIndex % touched.Length] = floor?.GetComponentInParent<Wobbly>()?.SceneObject;
        return touched;
    }

    /// <summary>Whether a ball stood here in enough of the recorded steps. Even a rolling ball may lose contact for a moment.</summary>
    private bool CountsAsStandingHere(SceneObject?[] recentPlatforms)
    {
        var stepsHere = 0;
        foreach (var platform in recentPlatforms)
            if (ReferenceEquals(platform, SceneObject)) stepsHere++;
        return stepsHere / (float)recentPlatforms.Length >= TouchThreshold;
    }

    /// <summary>Turns the pivot once per frame. Physics steps after the first have already turned it for their share of the time.</summary>
    protected override void Update() => Turn(Clock.Delta - Clock.ExtraSteps * Clock.StepLength);

    /// <summary>Tilts the platform towards the balls, or back if there are none, as far as its speed allows in this time.</summary>
    private void Turn(float seconds)
    {
        if (Origin == null) return;
        var pivot = Origin!.Transform;
        var untilted = ground.RotationToWorld(restRotation);
        var target = Active && playerPos is { } ballsCenter ? TiltTowards(ballsCenter) * untilted : untilted;

        // In a frame with several physics steps, the Transform of a pivot with a rigidbody lags behind, so use the rigidbody's rotation.
        var body = Clock.ExtraSteps > 0 ? pivot.GetComponent<Rigidbody>() : null;
        var current = body?.Rotation ?? pivot.Rotation;

        var angleLeft = Quaternion.Angle(current, target);
        if (angleLeft > 0) pivot.Rotation = Quaternion.Slerp(current, target, Math.Clamp(RotateSpeed * seconds / angleLeft, 0, 1));
    }

    /// <summary>Returns the rotation by which the balls tilt the platform.</summary>
    private Quaternion TiltTowards(Vector3 ballsCenter)
    {
        var pivot = Origin!.Transform;
        var towardsBalls = ballsCenter - pivot.Position;
        if (LockToAxis) towardsBalls = towardsBalls.ProjectOnPlane(ground.OffsetToWorld(AxisLock)).Normalized;

        var tilt = TiltFor(Vector3.Up.Angle(towardsBalls) * PlayerPlatformAngleRatio);

        // Turning about this axis tilts the platform towards the balls. Parents with a negative scale would mirror the tilt.
        var axis = Vector3.Cross(pivot.Parent.Unmirror(Vector3.Up), pivot.Parent.Unmirror(towardsBalls));
        return tilt > 0 ? Quaternion.AngleAxis(tilt, axis) : Quaternion.Identity;
    }

    /// <summary>Returns how far the platform tilts for a ball angle, both in degrees.</summary>
    private float TiltFor(float ballAngle)
    {
        // This may be 0 / 0 if MinAngle and MaxAngle are equal.
        var angleFraction = (ballAngle - MinAngle) / (MaxAngle - MinAngle);
        return float.IsNaN(angleFraction) ? 0 : MaxAngle * Math.Clamp(EvaluateProgression(angleFraction), 0, 1);
    }

    /// <summary>Evaluates the author's curve. If it has no value here, logs a warning and replaces the curve by a straight line.</summary>
    private float EvaluateProgression(float angleFraction)
    {
        try
        {
            return SpeedProgression.Evaluate(angleFraction, CurveResolution);
        }
        catch (Exception error) when (error is InvalidOperationException or IndexOutOfRangeException)
        {
            // The curve has a gap at this point, or no points at all.
            EngineLog.Warning($"The speed progression of [{Name}] doesn't run from left to right.");
            SpeedProgression = StraightLine();
            return angleFraction;
        }
    }

    private static BezierCurve StraightLine() => new([new BezierPoint(Vector3.Zero), new BezierPoint(new Vector3(1, 1, 0))]);
}
