using Rollendra.Game.Objects;

namespace Rollendra.Game.Editor;

/// <summary>Draws an arrow in the direction of a zone's force in the level editor.</summary>
public sealed class RenderForceFragment : RenderLineFragment
{
    protected override Vector3 Direction => GetComponent<ForceZone>()!.force.Normalized * direction.Length;
}
