using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Templates;

/// <summary>Emits the particles of its object in Start, since the object is in its place by then.</summary>
public sealed class EmitOnStart : Component
{
    public int Count = 20;

    protected override void Start() => GetComponent<ParticleSystem>()!.Emit(Count);
}
