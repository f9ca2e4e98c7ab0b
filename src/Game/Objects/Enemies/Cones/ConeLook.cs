using Rollendra.Engine.Graphs;

namespace Rollendra.Game.Objects;

/// <summary>Animates a cone: it waddles when it moves. When it hides, its body sinks over its feet and its eyes shut.</summary>
public sealed class ConeLook : Component
{
    private const float LegLength = 0.26f, Stride = 0.24f, Sway = 7;
    private const float RadiansPerUnit = 7;

    /// <summary>Set by the template.</summary>
    public Blackboard blackboard = null!;
    public Transform body = null!;
    public Transform eyes = null!;
    public Transform[] feet = [];

    private Vector3 lastPlace;
    private float gait;
    private float pace;
    private float standing = 1;

    protected override void Start() => lastPlace = Transform.Position;

    protected override void Update()
    {
        if (Clock.Delta == 0) return;
        var walked = MathF.Min((Transform.Position - lastPlace).SetY(0).Length, 1);
        lastPlace = Transform.Position;
        gait = (gait + walked * RadiansPerUnit) % MathF.Tau;

        var follow = MathF.Min(1, Clock.Delta * 18);
        pace += (MathF.Min(walked / Clock.Delta, 1) - pace) * follow;
        standing += ((blackboard.Get<bool>("hidden") ? 0 : 1) - standing) * follow;
        Pose();
    }

    public void Pose()
    {
        var (swing, lift) = MathF.SinCos(gait);
        body.LocalPosition = Vector3.Up * (standing * LegLength + MathF.Abs(lift) * pace * 0.06f);
        body.LocalRotation = Quaternion.Euler(0, swing * pace * Sway, lift * pace * Sway);
        eyes.LocalScale = new Vector3(1, 0.1f + 0.9f * standing, 0.6f + 0.4f * standing);
        for (var i = 0; i < feet.Length; i++)
        {
            var side = i * 2 - 1;
            feet[i].LocalPosition = new Vector3(side * 0.24f, MathF.Max(0, side * lift) * pace * 0.1f, side * swing * pace * Stride);
            feet[i].LocalScale = Vector3.One * (0.2f + 0.8f * standing);
        }
    }
}
