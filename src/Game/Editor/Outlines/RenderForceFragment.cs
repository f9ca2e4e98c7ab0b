using Rollendra.Game.Objects;

namespace Rollendra.Game.Editor;

/// <summary>The arrow of a force zone, which points wherever the author lets it push.</summary>
public sealed class RenderForceFragment : RenderLineFragment
{
    protected override Vector3 Direction => GetComponent<ForceZone>()!.force.Normalized * direction.Length;
}
