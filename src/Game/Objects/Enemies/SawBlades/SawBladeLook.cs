using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Lets players see and hear what a saw blade is up to: its hum follows its spin, and arrows show the lane of its dash.</summary>
public sealed class SawBladeLook : Component
{
    private const float CalmSpin = 720;
    private const float RearingDegrees = 18;

    /// <summary>From the blade's middle to either end.</summary>
    private const float HalfLength = 0.7f;
    private const float MaxStepHeight = 0.8f;

    /// <summary>The arrows appear one after the other.</summary>
    private const float ArrowsPerSecond = 30;
    private const float HeightOfArrows = 0.03f;

    /// <summary>In 1 / PoseSpeed seconds, sound and tilt make about two thirds of a change. On steps, it's 1 / StepSpeed.</summary>
    private const float PoseSpeed = 12, StepSpeed = 25;

    /// <summary>Set by the template.</summary>
    public SawBlade saw = null!;
    public Transform body = null!;
    public Jiggle jolt = null!;
    public AudioSource hum = null!;
    public ParticleSystem sparks = null!;
    public MeshRenderer[] arrows = [];

    /// <summary>For how many seconds the blade has been showing its lane.</summary>
    private float warningTime;

    /// <summary>By how many degrees the blade rears up, and by how many it is tilted on a step.</summary>
    private float rearing;
    private float slope;

    /// <summary>The height of the visible blade, in world space.</summary>
    private float height;

    protected override void Start()
    {
        height = Transform.Position.y;
        hum.PlayOnAwake = true;
        hum.Play();
        saw.OnCut += () =>
        {
            sparks.Emit(40);
            jolt.Play();
        };
    }

    /// <summary>Adjusts the sound and the tilt of the blade, and shows its lane while it warns.</summary>
    protected override void Update()
    {
        var blend = MathF.Min(1, Clock.Delta * PoseSpeed);

        // The slower the blade spins, the deeper it hums.
        var wantedPitch = 0.6f + 0.4f * saw.SpinSpeed / CalmSpin;
        hum.Pitch += (wantedPitch - hum.Pitch) * blend;

        var warning = saw.graph.Blackboard.Get<bool>("warning");
        rearing += ((warning ? RearingDegrees : 0) - rearing) * blend;
        FollowSteps();
        body.LocalRotation = Quaternion.AngleAxis(-rearing - slope, Vector3.Right);
        if (!warning && warningTime == 0) return;

        warningTime = warning ? warningTime + Clock.Delta : 0;
        ShowLane(saw.graph.Blackboard.Get<List<Vector3>>("lane"));
    }

    /// <summary>
    /// Raises and tilts the visible blade on steps. The AI only keeps the middle of the blade on the ground, so without this the ends would
    /// sink into each step, and the blade would jump up.
    /// </summary>
    private void FollowSteps()
    {
        var blend = MathF.Min(1, Clock.Delta * StepSpeed);
        var middle = Transform.Position;
        var front = Transform.TransformPoint(Vector3.Forward * HalfLength);
        var back = Transform.TransformPoint(Vector3.Back * HalfLength);

        // Higher ground at one end is a step. If it is higher at both ends, something is moving the whole blade up through the floor.
        var step = GroundAt(front) - GroundAt(back);
        var wantedHeight = middle.y + MathF.Abs(step) / 2;
        var isStep = MathF.Abs(wantedHeight - height) < 2 * MaxStepHeight;
        height = isStep ? height + (wantedHeight - height) * blend : wantedHeight;
        var wantedSlope = float.RadiansToDegrees(MathF.Atan2(step, front.Distance(back)));
        slope += (wantedSlope - slope) * blend;
        body.Position = jolt.Transform.Position + Vector3.Up * (height - middle.y);

        // An end may hang over a drop, or be in a wall. A ray from inside a wall of several blocks would find the top of a lower one.
        float GroundAt(Vector3 position)
        {
            var lift = Vector3.Up * MaxStepHeight;
            if (!Casts.Ray(position + lift, Vector3.Down, out var hit, MaxStepHeight, StayOnGround.Ground)) return middle.y;
            var isInWall = Casts.Line(middle + lift, position + lift, out _, StayOnGround.Ground);
            return isInWall ? middle.y : hit.Point.y;
        }
    }

    /// <summary>Shows one arrow after the other along the lane in which the blade is about to dash.</summary>
    /// <param name="lane">Points at equal distances.</param>
    private void ShowLane(List<Vector3> lane)
    {
        // The first arrow lies clear of the blade, and the last where the dash ends.
        const int firstPoint = 5, minPointsApart = 3;
        var pointsToFill = lane.Count - 1 - firstPoint;
        var count = Math.Min(arrows.Length, (pointsToFill + minPointsApart) / minPointsApart);
        for (var i = 0; i < arrows.Length; i++)
        {
            arrows[i].Enabled = i < count && i < warningTime * ArrowsPerSecond;
            if (!arrows[i].Enabled) continue;

            // The arrow may lie between two points.
            var index = firstPoint + (float)pointsToFill * i / Math.Max(count - 1, 1);
            var onLane = Vector3.Lerp(lane[(int)index], lane[(int)MathF.Ceiling(index)], index % 1);
            arrows[i].Transform.Position = onLane + Vector3.Up * HeightOfArrows;
        }
    }
}
