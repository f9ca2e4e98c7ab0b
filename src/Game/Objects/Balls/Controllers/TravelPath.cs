using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Replays the death of a ball: rolls along its recorded path, and breaks or falls at the end as that ball did.</summary>
public sealed class TravelPath : Component
{
    private const float FallTime = 1.5f, ShardLifetime = 2;

    /// <summary>Seconds of game time from one point of the path to the next.</summary>
    [field: Stored] public float Interval { get; set; } = 0.25f;

    /// <summary>The template of the shards.</summary>
    [field: Stored] public string BorkenBallPrefabs { get; set; } = "";

    [field: Stored] public DeathPath Path { get; set; } = new();

    /// <summary>The current point of the path, and when the ball was there.</summary>
    private int index;
    private double lastTime;

    private Vector3 lastAxis, rotateAxe;
    private float lastDeg, rotationDeg;
    private Vector3 disatnce;

    protected override void Awake() => lastTime = Clock.Time;

    /// <summary>Rolls the ball along its path, and lets it break or fall at the end as it did before.</summary>
    protected override void Update()
    {
        var progress = (float)((Clock.Time - lastTime) / Interval);
        if (progress > 1)
        {
            index++;
            lastTime += Interval;
            lastAxis = rotateAxe;
            lastDeg = lastDeg + rotationDeg;
            progress--;
        }

        if (index + 1 < Path.Path.Count) Roll(Math.Clamp(progress, 0, 1));
        else if (Path.Impact == Vector3.Zero) KeepFalling();
        else Break();
    }

    /// <param name="progress">How far the ball is from the current point of the path to the next, 0 to 1.</param>
    private void Roll(float progress)
    {
        var (from, to) = (Path.Path[index], Path.Path[index + 1]);
        disatnce = to - from;

        // The ball rolls about an axis across its way, and its scale is its radius.
        rotateAxe = Quaternion.AngleAxis(-90, disatnce) * Vector3.Up;
        rotationDeg = disatnce.Length / (Transform.LocalScale.x * MathF.Tau) * 360;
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

    /// <summary>Leaves shards that fly on as fast as the ball was.</summary>
    private void Break()
    {
        var ball = GetComponent<Rigidbody>()!;
        ball.Velocity = disatnce / Interval;
        ball.AngularVelocity = rotateAxe.Normalized * (rotationDeg * MathF.PI / 180 / Interval);
        ShatterBall(Path.Impact, BorkenBallPrefabs);
        DestroyLater(SceneObject);
        Enabled = false;
    }

    /// <summary>Leaves shards in the ball's place.</summary>
    public void ShatterBall(Vector3 force, string ballPrefab)
    {
        var ball = GetComponent<Rigidbody>()!;
        var shards = TemplateRegistry.Create(ballPrefab).GetComponent<Shatter>()!;
        shards.ShatterBall(force, ball.GetComponentInChildren<Renderer>()!, ball.Velocity, ball.AngularVelocity);
        DestroyLater(shards.SceneObject, ShardLifetime);
    }

    /// <summary>Moves the ball on in a straight line until it is destroyed.</summary>
    private sealed class TravelInThatDirection : Component
    {
        public Vector3 dir;
        public float speed;

        protected override void Update() => Transform.Position += dir * (speed * Clock.Delta);
    }
}
