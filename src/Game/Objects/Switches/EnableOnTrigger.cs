namespace Rollendra.Game.Objects;

/// <summary>Says whether its block is there when the level begins; later, triggers show and hide it.</summary>
public sealed class EnableOnTrigger : Component
{
    [field: Stored] public bool EnabledOnStart { get; set; } = true;

    protected override void Start() => SceneObject.Active = EnabledOnStart;
}
