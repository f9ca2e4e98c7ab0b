using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Core;

/// <summary>Lets particles that leave a box come in again at its other side.</summary>
public sealed class BoundedParticles : Component
{
    /// <summary>Only the size of this box is used; its middle is the origin of its object.</summary>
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

    /// <summary>
    /// Brings a coordinate back into the range from -size / 2 to size / 2. Instead of half a size, 1.5 sizes are added before the division,
    /// because the remainder of a negative number would be negative.
    /// </summary>
    private static float Wrap(float coordinate, float size) => size == 0 ? 0 : (coordinate + 1.5f * size) % size - 0.5f * size;
}
