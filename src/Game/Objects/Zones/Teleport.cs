using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Templates;

namespace Rollendra.Game.Objects;

/// <summary>Swallows balls and releases them somewhere else.</summary>
public sealed class Teleport : Component
{
    private const float Volume = 0.6f;

    /// <summary>Where balls come out, and which way.</summary>
    public SceneObject? Destination;

    /// <summary>For how many seconds they are gone.</summary>
    public float Delay;

    /// <summary>Their speed afterwards, in the destination's own directions.</summary>
    public Vector3 ExitForce;

    /// <summary>Heard where a ball goes in and where it comes out.</summary>
    public AudioClip? sound;

    /// <summary>Marbles don't grow with the hole, and would roll past the mouth of a large one near its edge.</summary>
    protected override void Start()
    {
        var size = Transform.LossyScale.Abs();
        if (size.y == 0 || GetComponent<SphereCollider>() is not { } ball) return;

        var radius = ball.Radius * MathF.Max(size.y, MathF.Max(size.x, size.z));
        var rim = 0.83f * MathF.Min(size.x, size.z) - BallTemplates.Radius;

        // Turned groups leave plain teleports a rounding above their size.
        if (rim <= radius) return;

        // A mere larger ball would also reach through the floor, and up to the next.
        var middle = Vector3.Up * ball.Center.y * size.y;
        var points = new List<Vector3>();
        foreach (var place in MeshShapes.Sphere.Vertices)
        {
            points.Add(middle + place.Normalized * radius);
            points.Add(Vector3.Up * BallTemplates.Radius + place.SetY(0).Normalized * rim);
        }

        ball.Enabled = false;
        var mouth = SceneObject.GetOrAddComponent<MeshCollider>();
        mouth.IsTrigger = true;
        mouth.Mesh = new Mesh("Mouth") { Vertices = [.. points.Select(Shrink)] };

        Vector3 Shrink(Vector3 point) => new(point.x / size.x, point.y / size.y, point.z / size.z);
    }

    protected override void OnTriggerEnter(Collider other)
    {
        if (other.IsTrigger || Destination == null || other.GetComponent<GameEntity>() is not { } ball) return;

        // A ball that is let go has to leave before it can enter again.
        var journey = ball.SceneObject.GetOrAddComponent<Journey>();
        if (!journey.GoOn(this)) return;

        var exit = Destination!.Transform;
        Play(ball);
        journey.Ride(exit, Delay, () =>
        {
            ball.GetComponent<Rigidbody>()!.Velocity = exit.Rotation * ExitForce;
            Play(ball);
        });
    }

    private void Play(GameEntity ball)
    {
        if (sound != null) Utils.PlayEffect(sound!, ball.Transform.Position, Volume);
    }
}
