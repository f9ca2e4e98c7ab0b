using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Core;

/// <summary>Keeps particles inside a box: a particle that leaves it reappears on the opposite side.</summary>
public sealed class BoundedParticles : Component
{
    /// <summary>Only the size of the collider is used. Its centre is assumed to be the origin of its object.</summary>
    public BoxCollider box = null!;
    public ParticleSystem particleSystem = null!;

    protected override void Update()
    {
        var boxTransform = box.Transform;
        var size = box.Size;
        foreach (ref var particle in particleSystem.Particles)
        {
            var inBox = boxTransform.InverseTransformPoint(particle.Position);
            var wrapped = new Vector3(Wrap(inBox.x, size.x), Wrap(inBox.y, size.y), Wrap(inBox.z, size.z));
            particle.Position = boxTransform.TransformPoint(wrapped);
        }
    }

    /// <summary>Wraps a coordinate to the range from -size / 2 to size / 2.</summary>
    private static float Wrap(float coordinate, float size)
    {
        if (size == 0) return 0;

        // Add half a size, so that the range starts at 0, and a whole size, because % returns a negative remainder for negative numbers.
        return (coordinate + 1.5f * size) % size - 0.5f * size;
    }
}
