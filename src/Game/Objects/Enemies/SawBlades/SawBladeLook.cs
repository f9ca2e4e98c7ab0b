using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Objects;

/// <summary>Lets players see and hear what a saw blade is up to: its hum follows its spin, and arrows show the lane of its dash.</summary>
public sealed class SawBladeLook : Component
{
    private const float CalmSpin = 720;
    private const float RearingDegrees = 18;

    /// <summary>The arrows appear one after the other.</summary>
    private const float ArrowsPerSecond = 30;

    /// <summary>Set by the template.</summary>
    public SawBlade saw = null!;
    public Transform body = null!;
    public Jiggle jolt = null!;
    public AudioSource hum = null!;
    public ParticleSystem sparks = null!;
    public MeshRenderer[] arrows = [];

    private float warned;
    private float rearing;

    protected override void Start()
    {
        hum.PlayOnAwake = true;
        hum.Play();
        saw.OnCut += () =>
        {
            sparks.Emit(40);
            jolt.Play();
        };
    }

    protected override void Update()
    {
        var follow = MathF.Min(1, Clock.Delta * 12);
        hum.Pitch += (0.6f + 0.4f * saw.SpinSpeed / CalmSpin - hum.Pitch) * follow;

        var warning = saw.graph.Blackboard.Get<bool>("warning");
        rearing += ((warning ? RearingDegrees : 0) - rearing) * follow;
        body.LocalRotation = Quaternion.AngleAxis(-rearing, Vector3.Right);
        if (!warning && warned == 0) return;

        warned = warning ? warned + Clock.Delta : 0;
        ShowLane(saw.graph.Blackboard.Get<List<Vector3>>("lane"));
    }

    private void ShowLane(List<Vector3> lane)
    {
        // The first arrow lies clear of the blade, and the last where the dash ends.
        const int first = 5, closest = 3;
        var count = Math.Min(arrows.Length, (lane.Count - 1 - first + closest) / closest);
        for (var i = 0; i < arrows.Length; i++)
        {
            arrows[i].Enabled = i < count && i < warned * ArrowsPerSecond;
            if (!arrows[i].Enabled) continue;
            var at = first + (lane.Count - 1f - first) * i / Math.Max(count - 1, 1);
            arrows[i].Transform.Position = Vector3.Lerp(lane[(int)at], lane[(int)MathF.Ceiling(at)], at % 1) + Vector3.Up * 0.03f;
        }
    }
}
