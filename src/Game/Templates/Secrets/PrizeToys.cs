/*
 * Builds a prize as a small hierarchy: a root with a flat halo, and a raised Middle that carries
 * the toy and a reusable confetti effect. Both public methods let AddToken build this common part,
 * then hang their own model under the token's toy transform. The models are static fields joined
 * once from simple shapes, so prizes of a kind share one mesh.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Templates;

/// <summary>The floating objects that mark prizes: a key for a level, a present for a skin. Each is about one unit high.</summary>
internal static class PrizeToys
{
    private static readonly Toy key = MakeKey();
    private static readonly Toy present = MakePresent();
    private static readonly Toy halo = new Toy("Halo").Add(TemplateMaterials.Mark, ToyShapes.Sector(0.42f, 0.48f), Vector3.Up * 0.01f);

    public static PrizeToken AddKeyToken(SceneObject owner)
    {
        var token = AddToken(owner);

        // The key lies almost flat, so that its shape is visible from above at every moment of its rotation.
        key.CreateMoving(token.toy).LocalEulerAngles = new Vector3(82, 0, 0);
        return token;
    }

    public static PrizeToken AddPresentToken(SceneObject owner)
    {
        var token = AddToken(owner);
        present.CreateMoving(token.toy);
        return token;
    }

    private static PrizeToken AddToken(SceneObject owner)
    {
        var root = new SceneObject("Prize", owner.Transform);
        halo.CreateStatic(root.Transform).ShadowCasting = ShadowCastingMode.Off;
        var middle = new SceneObject("Middle", root.Transform).Transform;
        // The present reaches about 0.28 below this point, so it hovers some 0.3 above the root
        // before scaling.
        middle.LocalPosition = Vector3.Up * 0.58f;

        // The token sits on the root, so a caller that scales it resizes halo and toy together.
        var token = root.AddComponent<PrizeToken>();
        token.toy = new SceneObject("Toy", middle).Transform;
        token.revealSound = Sounds.Find("reveal");
        token.startEffect = EffectTemplates.Confetti().AsReusable();
        token.startEffect.RandomVariation = 0.7f;
        // Attached to Middle instead of Toy, so that turning the toy doesn't turn the confetti.
        token.startEffect.Transform.SetParent(middle, keepWorld: false);
        return token;
    }

    private static Toy MakeKey()
    {
        var gold = TemplateMaterials.Finish;
        // The shaft runs from y = -0.5 to 0.1, and the ring overlaps its end and reaches 0.53.
        // This keeps the origin near the middle of the key.
        return new Toy("Key")
            .Add(gold, ToyShapes.Torus(0.18f, 0.07f), new Vector3(0, 0.28f, 0), new Vector3(90, 0, 0))
            .Add(TemplateMaterials.White, ToyShapes.Torus(0.07f, 0.04f, segments: 12), new Vector3(0, 0.01f, 0))
            .Add(gold, ToyShapes.Cylinder(0.065f, 0.6f, segments: 12), new Vector3(0, -0.2f, 0))
            .Add(gold, ToyShapes.Box(0.24f, 0.1f, 0.08f, bevel: 0.03f), new Vector3(0.13f, -0.39f, 0))
            .Add(gold, ToyShapes.Box(0.19f, 0.1f, 0.08f, bevel: 0.03f), new Vector3(0.11f, -0.23f, 0));
    }

    private static Toy MakePresent()
    {
        var paper = TemplateMaterials.Finish;
        var ribbon = TemplateMaterials.White;
        var loopOfBow = ToyShapes.Torus(0.075f, 0.035f, segments: 12);
        // Each ribbon strip runs from the centre to 0.01 outside the paper (0.26 against 0.25, 0.3
        // against 0.29), so four copies form a visible cross. The loops start at 45 degrees to lie
        // between the strips.
        return new Toy("Present")
            .Add(paper, ToyShapes.Box(0.5f, 0.4f, 0.5f, bevel: 0.03f), new Vector3(0, -0.08f, 0))
            .Add(paper, ToyShapes.Box(0.58f, 0.14f, 0.58f, bevel: 0.03f), new Vector3(0, 0.14f, 0))
            .AddAround(4, ribbon, ToyShapes.Box(0.12f, 0.41f, 0.26f, bevel: 0.02f), new Vector3(0, -0.08f, 0.13f))
            .AddAround(4, ribbon, ToyShapes.Box(0.12f, 0.16f, 0.3f, bevel: 0.02f), new Vector3(0, 0.14f, 0.15f))
            .AddAround(4, ribbon, loopOfBow, new Vector3(0.1f, 0.29f, 0), rotation: new Vector3(70, 0, 0), firstAngle: 45);
    }
}
