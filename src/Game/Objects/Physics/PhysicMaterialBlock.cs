/*
 * Collects the friction and bounce settings in one stored Surface, which Start assigns to the
 * solid colliders of the block and its children.
 */
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Sets the friction and bounce of a block.</summary>
public sealed class PhysicMaterialBlock : Component
{
    [Stored] private Surface physicMaterial = new();

    [BuilderField] public float DynamicFriction { get => physicMaterial.DynamicFriction; set => physicMaterial.DynamicFriction = value; }

    [BuilderField] public float StaticFriction { get => physicMaterial.StaticFriction; set => physicMaterial.StaticFriction = value; }

    [BuilderField] public float Bounciness { get => physicMaterial.Bounce; set => physicMaterial.Bounce = value; }

    [BuilderField] public CombineMode FrictionCombine { get => physicMaterial.FrictionMode; set => physicMaterial.FrictionMode = value; }

    [BuilderField] public CombineMode BounceCombine { get => physicMaterial.BounceMode; set => physicMaterial.BounceMode = value; }

    protected override void Start()
    {
        // Inactive children are included, so that parts activated later have the surface too. This
        // runs once, so a changed setting must be in place before Start if it is to count for
        // certain.
        foreach (var collider in GetComponentsInChildren<Collider>(includeInactive: true))
            if (!collider.IsTrigger) collider.Surface = physicMaterial;
    }
}
