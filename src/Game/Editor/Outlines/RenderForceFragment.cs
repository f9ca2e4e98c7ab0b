using Rollendra.Game.Objects;

namespace Rollendra.Game.Editor;

/// <summary>The arrow of a force zone. It points in the direction of the force.</summary>
public sealed class RenderForceFragment : RenderLineFragment
{
    protected override Vector3 Direction => GetComponent<ForceZone>()!.force.Normalized * direction.Length;
}
