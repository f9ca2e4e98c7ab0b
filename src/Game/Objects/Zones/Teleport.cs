using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Templates;

namespace Rollendra.Game.Objects;

/// <summary>Swallows balls and releases them somewhere else.</summary>
public sealed class Teleport : Component
{
    private const float Volume = 0.6f;

    /// <summary>How close a ball has to come to the center of the hole to be swallowed, as a fraction of the hole's radius.</summary>
    private const float SwallowingFraction = 0.83f;

    /// <summary>Where balls come out, and which way.</summary>
    public SceneObject? Destination;

    /// <summary>How long the balls are gone, in seconds.</summary>
    public float Delay;

    /// <summary>The balls' velocity when they come out, in the destination's local space.</summary>
    public Vector3 ExitForce;

    /// <summary>Heard where a ball goes in and where it comes out.</summary>
    public AudioClip? sound;

    /// <summary>
    /// Widens the trigger of an enlarged teleport. The trigger is a sphere, and marbles keep their size: in a large hole, they could roll
    /// under the edge of the sphere without touching it.
    /// </summary>
    protected override void Start()
    {
        var scale = Transform.LossyScale.Abs();
        if (scale.y == 0 || GetComponent<SphereCollider>() is not { } sphere) return;

        var sphereRadius = sphere.Radius * MathF.Max(scale.y, MathF.Max(scale.x, scale.z));

        // The unscaled hole has a radius of 1. A ball touches the trigger when its center is still one ball radius away.
        var neededRadius = SwallowingFraction * MathF.Min(scale.x, scale.z) - BallTemplates.Radius;
        if (neededRadius <= sphereRadius) return;

        // A larger sphere would also reach through the floor and up to the next one. Instead, use the convex hull of the sphere and of a
        // flat ring, which has the needed radius and lies at the height of the balls' centers.
        var sphereCenter = Vector3.Up * sphere.Center.y * scale.y;
        var points = new List<Vector3>();
        foreach (var direction in MeshShapes.Sphere.Vertices)
        {
            // Both points are relative to the teleport, but in world units.
            points.Add(sphereCenter + direction.Normalized * sphereRadius);
            points.Add(Vector3.Up * BallTemplates.Radius + direction.SetY(0).Normalized * neededRadius);
        }

        sphere.Enabled = false;
        var mouth = SceneObject.GetOrAddComponent<MeshCollider>();
        mouth.IsTrigger = true;
        mouth.Mesh = new Mesh("Mouth") { Vertices = [.. points.Select(ToLocal)] };

        Vector3 ToLocal(Vector3 point) => new(point.x / scale.x, point.y / scale.y, point.z / scale.z);
    }

    /// <summary>Sends the ball to the exit, unless it would then travel in a circle forever.</summary>
    protected override void OnTriggerEnter(Collider other)
    {
        if (other.IsTrigger || Destination == null || other.GetComponent<GameEntity>() is not { } ball) return;

        var journey = ball.SceneObject.GetOrAddComponent<Journey>();

        // A refused ball rolls on. It can try again after it has left the trigger.
        if (!journey.TryContinue(this)) return;

        var exit = Destination!.Transform;
        PlaySoundAt(ball);
        journey.Ride(exit, Delay, onArrival: () =>
        {
            ball.GetComponent<Rigidbody>()!.Velocity = exit.Rotation * ExitForce;
            PlaySoundAt(ball);
        });
    }

    private void PlaySoundAt(GameEntity ball)
    {
        if (sound != null) Utils.PlayEffect(sound!, ball.Transform.Position, Volume);
    }
}
