/*
 * Builds the shop from a block that carries the SkinShop component and a child that shows the
 * stall. Mat, counter, awning and wares are joined into one static model, which MakeStall
 * assembles once and Make places in each shop. Only the counter gets a solid collider; the block
 * keeps its own for the mat.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Templates;

/// <summary>Template of the skin shop: a round mat, and a market stall behind it (at -x) as seen from the chase camera.</summary>
internal static class ShopTemplate
{
    private const float MatRadius = 1.15f;
    private const float StallX = -1.75f;
    private const float Width = 3;
    private const int Stripes = 7;

    /// <summary>
    /// Shared by the model and the collider, so that they stay in step. Depth is along x, length
    /// along z.
    /// </summary>
    private static readonly Vector3 Counter = new(0.9f, 0.9f, Width - 0.2f);
    private static readonly (uint Color, uint Band)[] wares =
        [(0xFF3333, 0xF6F6F4), (0xFFD23C, 0x24304A), (0x5CB725, 0xF6F6F4), (0x9B4DFF, 0xFFD23C)];
    /// <summary>
    /// Must stay below Counter and wares: static fields are initialised in textual order, and
    /// MakeStall reads both.
    /// </summary>
    private static readonly Toy stall = MakeStall();

    public static SceneObject Make(string id)
    {
        var block = BlockTemplate.MakeVolume(id).WithOutline(0xFFC445);
        block.GetComponent<BoxCollider>()!.Size = new Vector3(1.2f, 1, 1.2f);
        block.AddComponent<SkinShop>();

        var stallObject = stall.CreateStatic(block.Transform).SceneObject;
        stallObject.Layer = Layers.Ground;
        var solid = stallObject.AddComponent<BoxCollider>();
        // Covers x from -2.2 to -1.3, which leaves 0.15 between the counter and the mat's edge.
        solid.Center = new Vector3(StallX, Counter.y / 2, 0);
        solid.Size = Counter;
        block.AddComponent<RendererFragment>();
        return block;
    }

    private static Toy MakeStall()
    {
        // The mat's layers lie at slightly different heights so that they don't flicker. The
        // counter's top ends at exactly Counter.y, level with the collider.
        var toy = new Toy("Stall")
            .Add(TemplateMaterials.Finish, ToyShapes.Sector(0, MatRadius), Vector3.Up * 0.012f)
            .Add(TemplateMaterials.White, ToyShapes.Sector(MatRadius - 0.3f, MatRadius - 0.18f), Vector3.Up * 0.024f)
            .Add(TemplateMaterials.Medium, ToyShapes.Box(Counter.x - 0.1f, Counter.y, Counter.z), new(StallX, Counter.y / 2 - 0.05f, 0))
            .Add(TemplateMaterials.Light, ToyShapes.Box(Counter.x + 0.1f, 0.16f, Width), new Vector3(StallX, Counter.y - 0.08f, 0));
        var post = ToyShapes.Cylinder(0.07f, 1.9f, segments: 10);
        foreach (var side in (int[])[-1, 1])
            toy.Add(TemplateMaterials.White, post, new Vector3(StallX - 0.38f, 1.8f, side * (Width / 2 - 0.15f)));
        AddAwning(toy);
        AddWares(toy);
        return toy;
    }

    private static void AddAwning(Toy toy)
    {
        const float stripeWidth = (Width + 0.3f) / Stripes;
        var scallop = ToyShapes.Cylinder(stripeWidth / 2, 0.07f, bevel: 0.03f, segments: 12);
        for (var i = 0; i < Stripes; i++)
        {
            var cloth = i % 2 == 0 ? TemplateMaterials.Finish : TemplateMaterials.White;
            // Integer division makes the middle stripe number 3, so z runs from -3 to 3 stripe
            // widths. This is symmetrical only for an odd number of stripes.
            var z = (i - Stripes / 2) * stripeWidth;
            var stripe = ToyShapes.Box(1.1f, 0.1f, stripeWidth, bevel: 0.04f);
            // The tilt lowers the edge facing the mat to about x = StallX + 0.2, y = 2.53, where
            // the scallop continues it.
            toy.Add(cloth, stripe, new Vector3(StallX - 0.3f, 2.75f, z), new Vector3(0, 0, -24));
            toy.Add(cloth, scallop, new Vector3(StallX + 0.2f, 2.5f, z), new Vector3(0, 0, -55));
        }
    }

    private static void AddWares(Toy toy)
    {
        const float spacing = 0.68f;
        foreach (var (index, (color, band)) in wares.Index())
        {
            // Dividing by 2f keeps the half: four wares get -1.5, -0.5, 0.5 and 1.5, centred on
            // the counter.
            var fromMiddle = index - (wares.Length - 1) / 2f;
            // With a radius of 0.28, the ball sinks 0.01 into the counter and doesn't seem to
            // float.
            var position = new Vector3(StallX + 0.12f, Counter.y + 0.27f, fromMiddle * spacing);
            toy.Add(Paint($"Ware {index + 1}", color), ToyShapes.Ball(0.28f, segments: 16), position);
            var paint = Paint($"Band {index + 1}", band);
            toy.Add(paint, ToyShapes.Torus(0.225f, 0.07f, segments: 16), position, new Vector3(50, index * 70, 20));
        }
    }

    private static Material Paint(string name, uint color) => TemplateMaterials.Make(name, color, gloss: 1);
}
