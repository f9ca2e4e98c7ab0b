using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Objects;

/// <summary>Moves a mesh's vertices up and down in waves along <see cref="direction"/>. The mesh's origin stays in place.</summary>
public sealed class WaveDeformer : Component, IDeformer
{
    /// <summary>Waves per unit of length.</summary>
    public float frequency = 1;
    public float amplitude = 1;

    /// <summary>Number of waves per second. They run opposite to <see cref="direction"/>.</summary>
    public float speed = 1;
    public Vector3 direction = Vector3.Right;

    /// <summary>The phase of the wave at the origin: the number of waves that have passed it.</summary>
    private float speedOffset;

    protected override void PhysicsStep() => speedOffset += speed * Clock.StepLength;

    /// <summary>Shifts each vertex by a sine wave. The origin stays where it is.</summary>
    public void Deform(Vector3[] vertices)
    {
        const float invisible = 1e-6f;
        if (MathF.Abs(amplitude) < invisible) return;

        var phase = speedOffset;
        var rotation = Quaternion.LookRotation(direction, Vector3.Up);
        var (ahead, up) = (rotation * Vector3.Forward, rotation * Vector3.Up);
        var heightAtOrigin = amplitude * MathF.Sin(MathF.Tau * phase);
        for (var i = 0; i < vertices.Length; i++)
        {
            var height = amplitude * MathF.Sin(MathF.Tau * (phase + frequency * Vector3.Dot(vertices[i], ahead)));
            vertices[i] += up * (height - heightAtOrigin);
        }
    }
}
