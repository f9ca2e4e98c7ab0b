/*
 * Builds the blocker and the boundary, which Register hands to TemplateRegistry as factory
 * methods. Each factory starts from a block made by BlockTemplate, adds components and connects
 * them by assigning fields. The blocker's look is a chain: the landing jiggle hangs from the hit
 * wobble and the body model from the jiggle, so each step needs the transform that the one before
 * it returned.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Objects;
using static Rollendra.Game.Templates.TemplateMaterials;
using static Rollendra.Game.Templates.ToyShapes;

namespace Rollendra.Game.Templates;

/// <summary>Templates of the blocker, a hopping road block, and of the boundary that enemies don't cross.</summary>
internal static class BlockerTemplates
{
    /// <summary>
    /// The rotated white box lies flat as a band between the heights 0.32 and 0.52. It is 1.03 wide
    /// and the body is 1, so it stands out by 0.015 on each side.
    /// </summary>
    private static readonly Toy body = new Toy("Body")
        .Add(Accent, Box(1, 0.86f, 1, bevel: 0.16f), Vector3.Up * 0.53f)
        .Add(White, Box(1.03f, 1.03f, 0.2f, bevel: 0.09f), Vector3.Up * 0.42f, new Vector3(90, 0, 0))
        .AddPair(Medium, Box(0.36f, 0.18f, 1.12f, bevel: 0.08f), new Vector3(0.28f, 0.09f, 0.06f))
        .AddEyes(new Vector3(0.22f, 0.94f, 0.34f), 0.38f)
        .AddPair(Medium, Box(0.36f, 0.08f, 0.16f, bevel: 0.035f), new Vector3(0.22f, 1.14f, 0.3f), new Vector3(0, 0, 8));

    private static readonly Toy landingMark = new Toy("Landing Mark")
        .AddAround(4, Accent, Box(0.62f, 0.02f, 0.12f, bevel: 0.009f), new Vector3(0, 0, 0.5f));

    public static void Register()
    {
        TemplateRegistry.Register("Entities/Blocker", MakeBlocker);
        TemplateRegistry.Register("Static/Boundary", MakeBoundary);
    }

    private static SceneObject MakeBlocker()
    {
        var block = BlockTemplate.Make("Blocker");
        block.AddComponent<Rigidbody>().IsKinematic = true;
        block.AddComponent<BoxCollider>().Center = Vector3.Up * 0.5f;

        var look = block.AddComponent<BlockerLook>();
        look.blocker = block.AddComponent<BlockerAi>();
        var hitWobble = ToyParts.AddWobbleWhenHit(block, lean: 14);
        look.landing = ToyParts.AddJiggle(hitWobble.Transform, swell: new Vector3(0.16f, -0.25f, 0.16f));
        look.body = body.CreateMoving(look.landing.Transform);
        // The model's eyes are at +z, so this half turn makes them look along the block's -z.
        look.body.LocalEulerAngles = new Vector3(0, 180, 0);
        look.landingMark = ToyParts.AddHiddenFloorSign(landingMark, block.Transform);
        look.thud = block.AddEffectSource(Sounds.Find("soccer-thud"), volume: 0.6f, near: 2);
        look.dust = MakeDust(block.Transform);
        block.AddComponent<BlockerFragment>();
        block.AddComponent<RendererFragment>();
        return block;
    }

    private static ParticleSystem MakeDust(Transform parent)
    {
        var dust = ToyParts.AddIdleParticles("Dust", parent, ParticleShape.Dust, White.Color.WithAlpha(0.6f), White.Color.WithAlpha(0));
        dust.StartShape = EmissionShape.Ring;
        // The ring's radius of 0.65 starts the dust beyond the body's sides, which are 0.5 from
        // the centre.
        dust.StartExtents = Vector3.One * 0.65f;
        dust.Lifetime = 0.5f;
        dust.Speed = 1.8f;
        dust.Drag = 3;
        return dust;
    }

    /// <summary>The boundary extends slightly below the floor, because enemies check for it with a line along the floor.</summary>
    private static SceneObject MakeBoundary()
    {
        var block = BlockTemplate.MakeVolume("Boundary").WithOutline(0xFFC445);
        block.Layer = Layers.Boundary;
        var volume = block.GetComponent<BoxCollider>()!;
        // The box reaches from 0.45 - 0.55 = -0.1 up to 0.45 + 0.55 = 1, so a line at height 0
        // passes through it and not along its lower face.
        volume.Center = Vector3.Up * 0.45f;
        volume.Size = new Vector3(1, 1.1f, 1);
        block.AddComponent<Boundary>().Collider = volume;
        block.AddComponent<BoundaryMarks>().Make();
        block.AddComponent<RendererFragment>();
        return block;
    }
}
