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
        var space = box.Transform;
        var size = box.Size;
        foreach (ref var particle in particleSystem.Particles)
        {
            var place = space.InverseTransformPoint(particle.Position);
            particle.Position = space.TransformPoint(new Vector3(Wrap(place.x, size.x), Wrap(place.y, size.y), Wrap(place.z, size.z)));
        }
    }

    private static float Wrap(float place, float size) => size == 0 ? 0 : (place + 1.5f * size) % size - 0.5f * size;
}
