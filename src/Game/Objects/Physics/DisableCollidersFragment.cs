using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Lets marbles roll through a block and all its children. Trigger volumes go on working.</summary>
public sealed class DisableCollidersFragment : ListedFragment
{
    public override string Name => "disablecolliders";

    public static Component Add(SceneObject block) => block.AddComponent<DisableCollidersFragment>();

    // This attribute does nothing, but without a stored attribute the fragment wouldn't come back when the level is loaded.
    protected override void Awake() => AddAttribute("placeholder", () => false, _ => { });

    protected override void Start()
    {
        foreach (var collider in GetComponentsInChildren<Collider>())
            if (!collider.IsTrigger) DestroyNow(collider);
    }
}
