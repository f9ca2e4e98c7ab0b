using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Objects;

/// <summary>Sets whether a block is active when the level starts. Triggers can show and hide it later.</summary>
public sealed class EnableOnTrigger : Component
{
    [field: Stored] public bool EnabledOnStart { get; set; } = true;

    protected override void Start()
    {
        foreach (var renderer in GetComponentsInChildren<MeshRenderer>(includeInactive: true)) renderer.HasSharpEdges = true;
        SceneObject.Active = EnabledOnStart;
    }
}
