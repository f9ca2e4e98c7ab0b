using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Templates;

/// <summary>Lets the particles beside it burst out once the object stands in its place.</summary>
public sealed class EmitOnStart : Component
{
    public int Count = 20;

    protected override void Start() => GetComponent<ParticleSystem>()!.Emit(Count);
}
