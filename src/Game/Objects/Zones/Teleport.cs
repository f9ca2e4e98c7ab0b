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

    /// <summary>How long the balls are gone, in seconds.</summary>
    public float Delay;

    /// <summary>The balls' velocity when they come out, in the destination's local space.</summary>
    public Vector3 ExitForce;

    /// <summary>Heard where a ball goes in and where it comes out.</summary>
    public AudioClip? sound;

    /// <summary>
    /// Widens the trigger of an enlarged teleport to its whole mouth. Marbles keep their size, so near the edge they would roll under the
    /// trigger's sphere without touching it.
    /// </summary>
    protected override void Start()
    {
        var size = Transform.LossyScale.Abs();
        if (size.y == 0 || GetComponent<SphereCollider>() is not { } ball) return;

        var radius = ball.Radius * MathF.Max(size.y, MathF.Max(size.x, size.z));
        var rim = 0.83f * MathF.Min(size.x, size.z) - BallTemplates.Radius;

        // The sphere already covers the whole mouth.
        if (rim <= radius) return;

        // A larger sphere won't do, because it would also reach through the floor, and up to the next floor.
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

        // A ball that isn't taken has to leave the trigger before it can enter again.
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
