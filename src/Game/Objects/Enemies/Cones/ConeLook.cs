using Rollendra.Engine.Graphs;

namespace Rollendra.Game.Objects;

/// <summary>Animates a cone: it waddles when it moves. When it hides, its body sinks over its feet and its eyes shut.</summary>
public sealed class ConeLook : Component
{
    private const float LegLength = 0.26f, Stride = 0.24f, StepHeight = 0.1f;
    private const float SwayDegrees = 7, BobHeight = 0.06f;

    /// <summary>From the middle of the cone to each foot.</summary>
    private const float FootOffset = 0.24f;
    private const float RadiansPerUnit = 7;

    /// <summary>In 1 / PoseSpeed seconds, the cone makes about two thirds of the way to a new pose.</summary>
    private const float PoseSpeed = 18;

    /// <summary>Set by the template.</summary>
    public Blackboard blackboard = null!;
    public Transform body = null!;
    public Transform eyes = null!;
    public Transform[] feet = [];

    private Vector3 lastPosition;

    /// <summary>Where the cone is in the cycle of its steps, in radians.</summary>
    private float gait;

    /// <summary>0 if the cone stands still, 1 if it walks at full speed.</summary>
    private float pace;

    /// <summary>1 if the cone stands upright, 0 if it hides.</summary>
    private float standing = 1;

    protected override void Start() => lastPosition = Transform.Position;

    /// <summary>Finds out how fast the cone walks and whether it hides, and poses it accordingly.</summary>
    protected override void Update()
    {
        if (Clock.Delta == 0) return;
        var walked = MathF.Min((Transform.Position - lastPosition).SetY(0).Length, 1);
        lastPosition = Transform.Position;
        gait = (gait + walked * RadiansPerUnit) % MathF.Tau;

        var blend = MathF.Min(1, Clock.Delta * PoseSpeed);
        var wantedPace = MathF.Min(walked / Clock.Delta, 1);
        var wantedStanding = blackboard.Get<bool>("hidden") ? 0 : 1;
        pace += (wantedPace - pace) * blend;
        standing += (wantedStanding - standing) * blend;
        Pose();
    }

    /// <summary>Moves the visible parts to the current step. If the cone hides, its eyes are nearly shut and its feet are small.</summary>
    public void Pose()
    {
        var (swing, lift) = MathF.SinCos(gait);
        body.LocalPosition = Vector3.Up * (standing * LegLength + MathF.Abs(lift) * pace * BobHeight);
        body.LocalRotation = Quaternion.Euler(0, swing * pace * SwayDegrees, lift * pace * SwayDegrees);
        eyes.LocalScale = new Vector3(1, 0.1f + 0.9f * standing, 0.6f + 0.4f * standing);
        for (var i = 0; i < feet.Length; i++)
        {
            var side = i == 0 ? -1 : 1;
            var height = MathF.Max(0, side * lift) * pace * StepHeight;
            feet[i].LocalPosition = new Vector3(side * FootOffset, height, side * swing * pace * Stride);
            feet[i].LocalScale = Vector3.One * (0.2f + 0.8f * standing);
        }
    }
}
