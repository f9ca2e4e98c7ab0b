using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Objects;

/// <summary>Lets waves run through a mesh. The line through its origin, at a right angle to the direction, stays in place.</summary>
public sealed class WaveDeformer : Component, IDeformer
{
    /// <summary>Waves per unit of length.</summary>
    public float frequency = 1;
    public float amplitude = 1;

    /// <summary>Waves a second; they run against the direction.</summary>
    public float speed = 1;
    public Vector3 direction = Vector3.Right;

    /// <summary>How many waves have passed the origin.</summary>
    private float speedOffset;

    protected override void PhysicsStep() => speedOffset += speed * Clock.StepLength;

    /// <summary>Shifts each vertex by a sine wave. The origin stays where it is.</summary>
    public void Deform(Vector3[] vertices)
    {
        const float invisible = 1e-6f;
        if (MathF.Abs(amplitude) < invisible) return;
        var rotation = Quaternion.LookRotation(direction, Vector3.Up);
        var (ahead, up) = (rotation * Vector3.Forward, rotation * Vector3.Up);
        var heightAtOrigin = amplitude * MathF.Sin(MathF.Tau * speedOffset);
        for (var i = 0; i < vertices.Length; i++)
        {
            var height = amplitude * MathF.Sin(MathF.Tau * (speedOffset + frequency * Vector3.Dot(vertices[i], ahead)));
            vertices[i] += up * (height - heightAtOrigin);
        }
    }
}
