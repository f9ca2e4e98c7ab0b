using Rollendra.Engine.Graphs;

namespace Rollendra.Game.Objects;

/// <summary>Animates a cone: it waddles when it moves. When it hides, its body sinks over its feet and its eyes shut.</summary>
public sealed class ConeLook : Component
{
    private const float LegLength = 0.26f, Stride = 0.24f, StepHeight = 0.1f;
    private const float SwayDegrees = 7, BobHeight = 0.06f;

    /// <summary>Distance from the cone's centre to each foot.</summary>
    private const float FootOffset = 0.24f;

    /// <summary>How far the walk cycle advances for each unit of distance.</summary>
    private const float RadiansPerUnit = 7;

    /// <summary>How fast the cone blends into a new pose. Higher is faster.</summary>
    private const float PoseSpeed = 18;

    /// <summary>Set by the template.</summary>
    public Blackboard blackboard = null!;
    public Transform body = null!;
    public Transform eyes = null!;
    public Transform[] feet = [];

    private Vector3 lastPosition;

    /// <summary>Phase of the walk cycle, in radians.</summary>
    private float walkPhase;

    /// <summary>Size of the walking movements, from 0 at rest to 1 at a speed of at least one unit per second.</summary>
    private float pace;

    /// <summary>1 if the cone stands upright, 0 if it hides, and in between while it gets up or down.</summary>
    private float uprightness = 1;

    protected override void Start() => lastPosition = Transform.Position;

    /// <summary>Updates the pose according to the cone's speed and whether it hides.</summary>
    protected override void Update()
    {
        if (Clock.Delta == 0) return;
        var walked = MathF.Min((Transform.Position - lastPosition).SetY(0).Length, 1);
        lastPosition = Transform.Position;
        walkPhase = (walkPhase + walked * RadiansPerUnit) % MathF.Tau;

        var blend = MathF.Min(1, Clock.Delta * PoseSpeed);
        var wantedPace = MathF.Min(walked / Clock.Delta, 1);
        var wantedUprightness = blackboard.Get<bool>("hidden") ? 0 : 1;
        pace += (wantedPace - pace) * blend;
        uprightness += (wantedUprightness - uprightness) * blend;
        Pose();
    }

    /// <summary>Moves body and feet to the current phase of the walk cycle. When the cone ducks, eyes and feet shrink.</summary>
    public void Pose()
    {
        // The slower the cone walks, the smaller its movements.
        var (swing, lift) = MathF.SinCos(walkPhase);
        swing *= pace;
        lift *= pace;
        body.LocalPosition = Vector3.Up * (uprightness * LegLength + MathF.Abs(lift) * BobHeight);
        body.LocalRotation = Quaternion.Euler(0, swing * SwayDegrees, lift * SwayDegrees);

        // Shut eyes are narrower too, or they would stick out of the cone's sides.
        eyes.LocalScale = Vector3.Lerp(new Vector3(0.65f, 0.1f, 0.6f), Vector3.One, uprightness);
        for (var i = 0; i < feet.Length; i++)
        {
            // The feet move in opposite directions, and only one at a time is in the air.
            var side = i == 0 ? -1 : 1;
            var height = MathF.Max(0, side * lift) * StepHeight;
            feet[i].LocalPosition = new Vector3(side * FootOffset, height, side * swing * Stride);
            feet[i].LocalScale = Vector3.One * (0.2f + 0.8f * uprightness);
        }
    }
}
