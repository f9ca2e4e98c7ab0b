using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Templates;

namespace Rollendra.Game.Objects;

/// <summary>Swallows balls and releases them somewhere else.</summary>
public sealed class Teleport : Component
{
    private const float Volume = 0.6f;

    /// <summary>A ball is swallowed when its middle is nearer to that of the hole than this fraction of the hole's radius.</summary>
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
    /// Widens the trigger of an enlarged teleport to its whole mouth. Marbles keep their size, so near the edge they would roll under the
    /// trigger's sphere without touching it.
    /// </summary>
    protected override void Start()
    {
        var scale = Transform.LossyScale.Abs();
        if (scale.y == 0 || GetComponent<SphereCollider>() is not { } sphere) return;

        // The hole has a radius of 1 before it is scaled. A ball touches the trigger when its middle is still a radius away from it.
        var sphereRadius = sphere.Radius * MathF.Max(scale.y, MathF.Max(scale.x, scale.z));
        var mouthRadius = SwallowingFraction * MathF.Min(scale.x, scale.z) - BallTemplates.Radius;
        var sphereCoversMouth = mouthRadius <= sphereRadius;
        if (sphereCoversMouth) return;

        // A larger sphere won't do, because it would also reach through the floor, and up to the next floor. Instead, the trigger is the
        // hull round the sphere and a flat ring at the height of the balls' middles.
        var sphereCenter = Vector3.Up * sphere.Center.y * scale.y;
        var points = new List<Vector3>();
        foreach (var direction in MeshShapes.Sphere.Vertices)
        {
            points.Add(sphereCenter + direction.Normalized * sphereRadius);
            points.Add(Vector3.Up * BallTemplates.Radius + direction.SetY(0).Normalized * mouthRadius);
        }

        sphere.Enabled = false;
        var mouth = SceneObject.GetOrAddComponent<MeshCollider>();
        mouth.IsTrigger = true;
        mouth.Mesh = new Mesh("Mouth") { Vertices = [.. points.Select(Unscale)] };

        Vector3 Unscale(Vector3 point) => new(point.x / scale.x, point.y / scale.y, point.z / scale.z);
    }

    /// <summary>Sends the ball on to the exit, unless its journey would then never end.</summary>
    protected override void OnTriggerEnter(Collider other)
    {
        if (other.IsTrigger || Destination == null || other.GetComponent<GameEntity>() is not { } ball) return;

        // A ball that isn't taken has to leave the trigger before it can enter again.
        var journey = ball.SceneObject.GetOrAddComponent<Journey>();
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
