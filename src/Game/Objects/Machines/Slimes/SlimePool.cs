namespace Rollendra.Game.Objects;

/// <summary>A pool of stains for components other than slimes. Each slime has its own pool.</summary>
public sealed class SlimePool : Component
{
    /// <summary>Template of the stains.</summary>
    public string SlimeAnimationPrefab = "";

    public Pool<SlimeAnimation> Pool { get; private set; } = null!;

    protected override void Awake() => Pool = new Pool<SlimeAnimation>(
        initialCapacity: 0,
        () => TemplateRegistry.Create(SlimeAnimationPrefab).GetComponent<SlimeAnimation>()!,
        static stain => stain.SceneObject.Active = true,
        static stain => stain.SceneObject.Active = false);
}
