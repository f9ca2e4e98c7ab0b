using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Replays the death of a ball: rolls along its recorded path, and breaks or falls at the end as that ball did.</summary>
public sealed class TravelPath : Component
{
    private const float FallTime = 1.5f, ShardLifetime = 2;

    /// <summary>Time between two points of the path, in seconds of game time.</summary>
    [field: Stored] public float Interval { get; set; } = 0.25f;

    /// <summary>Template of the shards that a broken ball leaves.</summary>
    [field: Stored] public string BorkenBallPrefabs { get; set; } = "";

    [field: Stored] public DeathPath Path { get; set; } = new();

    /// <summary>The last point that the ball has passed, and when it did.</summary>
    private int index;
    private double lastTime;

    /// <summary>Axis about which the ball rolled before the last point, and about which it rolls now.</summary>
    private Vector3 lastAxis, rotateAxe;

    /// <summary>Angle by which the ball rolled up to the last point, and by which it rolls from there to the next, in degrees.</summary>
    private float lastDeg, rotationDeg;

    /// <summary>Vector from the last point to the next.</summary>
    private Vector3 disatnce;

    protected override void Awake() => lastTime = Clock.Time;

    /// <summary>Rolls the ball along the recorded path. At its end, the ball breaks or falls like the original.</summary>
    protected override void Update()
    {
        var progress = (float)((Clock.Time - lastTime) / Interval);
        if (progress > 1)
        {
            // Advance by only one interval per frame. After a long frame, the next ones catch up.
            index++;
            lastTime += Interval;
            lastAxis = rotateAxe;
            lastDeg += rotationDeg;
            progress--;
        }

        if (index + 1 < Path.Path.Count) Roll(Math.Clamp(progress, 0, 1));
        else if (Path.Impact == Vector3.Zero) KeepFalling();
        else Break();
    }

    /// <param name="progress">Position between the point that the ball has passed last and the next, from 0 to 1.</param>
    private void Roll(float progress)
    {
        var (from, to) = (Path.Path[index], Path.Path[index + 1]);
        disatnce = to - from;

        // The ball rolls about an axis that points sideways from its direction of travel.
        rotateAxe = Quaternion.AngleAxis(-90, disatnce) * Vector3.Up;

        // The ball's scale is its radius.
        var circumference = Transform.LocalScale.x * MathF.Tau;
        rotationDeg = disatnce.Length / circumference * 360;
        Transform.SetPositionAndRotation(
            Vector3.Lerp(from, to, progress),
            Quaternion.AngleAxis(lastDeg + rotationDeg * progress, Vector3.Slerp(lastAxis, rotateAxe, progress)));
    }

    /// <summary>Lets the ball fly on in a straight line until it is destroyed.</summary>
    private void KeepFalling()
    {
        var fall = SceneObject.AddComponent<TravelInThatDirection>();
        fall.dir = disatnce.Normalized;
        fall.speed = disatnce.Length / Interval;
        DestroyLater(SceneObject, FallTime);
        DestroyLater(this);
        Enabled = false;
    }

    /// <summary>Replaces the ball by shards that keep its velocity.</summary>
    private void Break()
    {
        var body = GetComponent<Rigidbody>()!;
        body.Velocity = disatnce / Interval;
        body.AngularVelocity = rotateAxe.Normalized * (rotationDeg * MathF.PI / 180 / Interval);
        ShatterBall(Path.Impact, BorkenBallPrefabs);
        DestroyLater(SceneObject);
        Enabled = false;
    }

    /// <summary>Creates shards in the ball's place.</summary>
    /// <param name="ballPrefab">Template of the shards.</param>
    public void ShatterBall(Vector3 force, string ballPrefab)
    {
        var body = GetComponent<Rigidbody>()!;
        var shards = TemplateRegistry.Create(ballPrefab).GetComponent<Shatter>()!;
        shards.ShatterBall(force, body.GetComponentInChildren<Renderer>()!, body.Velocity, body.AngularVelocity);
        DestroyLater(shards.SceneObject, ShardLifetime);
    }

    private sealed class TravelInThatDirection : Component
    {
        public Vector3 dir;
        public float speed;

        protected override void Update() => Transform.Position += dir * (speed * Clock.Delta);
    }
}
