using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Animates a saw blade: its hum follows its spin, it tilts on uneven ground, and arrows mark the lane of a dash.</summary>
public sealed class SawBladeLook : Component
{
    private const float CalmSpin = 720;
    private const float RearingDegrees = 18;

    /// <summary>Distance from the blade's centre to its front and back end.</summary>
    private const float HalfLength = 0.7f;
    private const float MaxStepHeight = 0.8f;

    /// <summary>The arrows appear one after the other.</summary>
    private const float ArrowsPerSecond = 30;
    private const float HeightOfArrows = 0.03f;

    /// <summary>How fast the blade's sound and backward tilt change. Higher is faster.</summary>
    private const float PoseSpeed = 12;

    /// <summary>How fast the blade adapts to steps in the ground. Higher is faster.</summary>
    private const float StepSpeed = 25;

    /// <summary>Set by the template.</summary>
    public SawBlade saw = null!;
    public Transform body = null!;
    public Jiggle jolt = null!;
    public AudioSource hum = null!;
    public ParticleSystem sparks = null!;
    public MeshRenderer[] arrows = [];

    /// <summary>How long the arrows have been visible, in seconds. 0 while they are hidden.</summary>
    private float warningTime;

    /// <summary>Backward tilt before a dash, in degrees.</summary>
    private float rearing;

    /// <summary>Tilt on a step in the ground, in degrees.</summary>
    private float slope;

    /// <summary>The height of the visible blade, in world space.</summary>
    private float height;

    protected override void Start()
    {
        height = Transform.Position.y;

        // Play now, and again whenever the blade has been hidden and is shown again.
        hum.PlayOnAwake = true;
        hum.Play();
        saw.OnCut += () =>
        {
            sparks.Emit(40);
            jolt.Play();
        };
    }

    /// <summary>Updates the sound and tilt of the blade. Before a dash, shows the arrows along its lane.</summary>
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

        // After the warning, ShowLane is called once more, to hide the arrows.
        if (!warning && warningTime == 0) return;
        warningTime = warning ? warningTime + Clock.Delta : 0;
        ShowLane(saw.graph.Blackboard.Get<List<Vector3>>("lane"));
    }

    /// <summary>
    /// Raises and tilts the visible blade on steps in the ground. The AI only keeps the blade's centre on the ground: without this, its end
    /// would sink into a step until the blade jumps onto it.
    /// </summary>
    private void FollowSteps()
    {
        var blend = MathF.Min(1, Clock.Delta * StepSpeed);
        var middle = Transform.Position;
        var front = Transform.TransformPoint(Vector3.Forward * HalfLength);
        var back = Transform.TransformPoint(Vector3.Back * HalfLength);

        // Compare the ends with each other, not with the centre. When a level raises the blade through the floor, the floor is above both
        // ends. That isn't a step, and the blade must not jump onto it.
        var step = GroundAt(front) - GroundAt(back);
        var wantedHeight = middle.y + MathF.Abs(step) / 2;

        // Only blend over steps. If the height differs by more, the blade was moved elsewhere.
        var isStep = MathF.Abs(wantedHeight - height) < 2 * MaxStepHeight;
        height = isStep ? height + (wantedHeight - height) * blend : wantedHeight;
        var wantedSlope = float.RadiansToDegrees(MathF.Atan2(step, front.Distance(back)));
        slope += (wantedSlope - slope) * blend;

        // The body is a child of jolt, which wobbles after a hit.
        body.Position = jolt.Transform.Position + Vector3.Up * (height - middle.y);

        // Returns the height of the ground at one end of the blade, or the blade's own height if that end is over a drop or in a wall.
        float GroundAt(Vector3 position)
        {
            var lift = Vector3.Up * MaxStepHeight;
            if (!Casts.Ray(position + lift, Vector3.Down, out var hit, MaxStepHeight, StayOnGround.Ground)) return middle.y;

            // Casts ignore the block in which they start. A ray that starts inside a wall therefore hits a lower block of the wall.
            var isInWall = Casts.Line(middle + lift, position + lift, out _, StayOnGround.Ground);
            return isInWall ? middle.y : hit.Point.y;
        }
    }

    /// <summary>Shows one arrow after the other along the path of the next dash.</summary>
    /// <param name="lane">Points of that path, at equal distances.</param>
    private void ShowLane(List<Vector3> lane)
    {
        // The first arrow lies clear of the blade, and the last where the dash ends.
        const int firstPoint = 5, minPointsApart = 3;
        var pointsToFill = lane.Count - 1 - firstPoint;

        // There is one arrow more than there are gaps between them.
        var gaps = pointsToFill / minPointsApart;
        var isTooShort = pointsToFill < 0;
        var count = isTooShort ? 0 : Math.Min(arrows.Length, gaps + 1);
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
