using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Templates;

/// <summary>Emits a burst of particles in Start, when the new object has already been moved to its position.</summary>
public sealed class EmitOnStart : Component
{
    public int Count = 20;

    protected override void Start() => GetComponent<ParticleSystem>()!.Emit(Count);
}
