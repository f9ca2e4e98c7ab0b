using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Templates;

/// <summary>Templates of secrets, which unlock a level or a skin for the player who finds them.</summary>
internal static class SecretTemplates
{
    private const string Step = "Parts/Secret Step";
    private const string End = "Parts/Secret End";
    private const uint Gold = 0xFFC445;
    private const float FadeSeconds = 0.3f;
    private const float Thickness = 0.5f;

    /// <summary>Distance from a slab's edge at which it detects balls, so that it appears before they reach it.</summary>
    private const float DetectionMargin = 1.2f;

    /// <summary>A slab of 2 by 2 units, slightly smaller than its collider to leave visible gaps between neighbouring slabs.</summary>
    private static readonly Toy slab = new Toy("Slab")
        .Add(TemplateMaterials.Finish, ToyShapes.Box(1.96f, Thickness - 0.02f, 1.96f), Vector3.Down * (Thickness / 2 + 0.01f))
        .Add(TemplateMaterials.Light, ToyShapes.Box(1.64f, 0.1f, 1.64f, bevel: 0.04f), Vector3.Down * 0.05f);

    private static readonly (string Id, Func<string, SceneObject> Build)[] all =
    [
        ("SecretArea", MakeSecretArea),
        ("SecretPads", MakeSecretPads),
        ("SecretPath", MakeSecretPath),
        ("SkinPickup", MakeSkinPickup),
        ("SkinShop", ShopTemplate.Make),
    ];

    public static void Register()
    {
        TemplateRegistry.Register(Step, () => MakePathBlock("Step", width: 2).SceneObject);
        TemplateRegistry.Register(End, MakePathEnd);
        foreach (var (id, build) in all) TemplateRegistry.Register($"Static/{id}", () => build(id));
    }

    /// <summary>A trigger volume with a side length of 1. The origin is in the centre of its bottom.</summary>
    private static SceneObject MakeSecretArea(string id)
    {
        var block = BlockTemplate.Make(id);
        AddZone(block, size: 1);
        return block;
    }

    /// <summary>An island of 2 by 2 units around the origin. Three hidden pads of the same size lead to it from -z.</summary>
    private static SceneObject MakeSecretPads(string id)
    {
        var block = BlockTemplate.Make(id);
        AddSlab(new SceneObject("Island", block.Transform), width: 2);
        var chain = new SceneObject("Pads", block.Transform);
        for (var z = -6; z < 0; z += 2)
        {
            var pad = new SceneObject("Pad", chain.Transform).AddComponent<SecretAreaTrigger>();
            pad.Transform.LocalPosition = new Vector3(0, 0, z);
            pad.MeshRenderers = [AddDetectingSlab(pad.SceneObject, width: 2)];
            pad.Duration = FadeSeconds;
        }

        chain.AddComponent<SecretArenaTriggerManager>();
        AddZone(block, size: 2);
        return block;
    }

    /// <summary>Makes the block a secret area: adds the trigger volume with the prize, and the fragments for the level editor.</summary>
    private static void AddZone(SceneObject root, float size)
    {
        var zone = new SceneObject("Zone", root.Transform).AddComponent<SecretAreaZone>();
        zone.Transform.LocalScale = Vector3.One * size;
        zone.Root = root;
        zone.token = PrizeToys.AddKeyToken(zone.SceneObject);
        var outline = root.WithOutline(Gold).GetComponent<RenderColliderFragment>()!;
        outline.volume = AddVolume(zone.SceneObject, Vector3.One);
        root.AddComponent<SecretAreaFragment>();
        root.AddComponent<RendererFragment>();
    }

    /// <summary>The origin is in the centre of the top of the first step.</summary>
    private static SceneObject MakeSecretPath(string id)
    {
        var block = BlockTemplate.Make(id);
        var path = block.AddComponent<SecretPath>();
        path.pathBlock = Step;
        path.pathEnd = End;
        path.container = new SceneObject("Trail", block.Transform).Transform;
        path.Preset(new BezierCurve([new BezierPoint(Vector3.Zero), new BezierPoint(new Vector3(0, 0, 6))]));
        block.AddComponent<SecretPathBlockManager>();
        block.BindFields("secretpath", path);
        block.AddComponent<RendererFragment>();
        return block;
    }

    private static SecretPathBlock MakePathBlock(string name, float width)
    {
        var block = new SceneObject(name).AddComponent<SecretPathBlock>();
        block.renderers = [AddDetectingSlab(block.SceneObject, width)];
        block.duration = FadeSeconds;
        return block;
    }

    /// <summary>
    /// A platform of 4 by 4 units. Rims on three sides stop the ball. <see cref="SecretPath"/> turns the open side (-x) towards the path.
    /// </summary>
    private static SceneObject MakePathEnd()
    {
        var block = MakePathBlock("End", width: 4);
        var reveal = new SceneObject("Reveal", block.Transform);
        AddVolume(reveal, new Vector3(2.4f, 2, 3));
        AddRim(reveal, new Vector3(1.75f, 0.25f, 0), new Vector3(0.5f, 0.5f, 3));
        AddRim(reveal, new Vector3(0, 0.25f, 1.75f), new Vector3(4, 0.5f, 0.5f));
        AddRim(reveal, new Vector3(0, 0.25f, -1.75f), new Vector3(4, 0.5f, 0.5f));

        var end = reveal.AddComponent<SecretPathEnd>();
        end.token = PrizeToys.AddKeyToken(reveal);
        end.token.Transform.LocalScale = Vector3.One * 2;
        block.renderers = block.GetComponentsInChildren<MeshRenderer>();
        return block.SceneObject;
    }

    private static SceneObject MakeSkinPickup(string id)
    {
        var block = BlockTemplate.Make(id);
        AddVolume(block, Vector3.One * 1.5f);
        const string defaultSkin = "Soccer";
        var pickup = block.AddComponent<SkinGrab>();
        pickup.Name = defaultSkin;
        pickup.token = PrizeToys.AddPresentToken(block);
        pickup.token.Transform.LocalScale = Vector3.One * 1.6f;
        block.AddComponent<SkinGrabFragment>().skingrab = pickup;
        block.AddComponent<RendererFragment>();
        return block.WithOutline(Gold);
    }

    private static MeshRenderer AddDetectingSlab(SceneObject owner, float width)
    {
        AddVolume(owner, new Vector3(width + 2 * DetectionMargin, 2, width + 2 * DetectionMargin));
        return AddSlab(owner, width);
    }

    /// <summary>Adds a square slab. Its top is at the height of the owner's origin.</summary>
    private static MeshRenderer AddSlab(SceneObject owner, float width)
    {
        AddSolidBox(owner, Vector3.Down * (Thickness / 2), new Vector3(width, Thickness, width));
        var renderer = slab.CreateStatic(owner.Transform);
        renderer.Transform.LocalScale = new Vector3(width / 2, 1, width / 2);
        return renderer;
    }

    private static void AddRim(SceneObject owner, Vector3 center, Vector3 size)
    {
        var toy = new Toy("Rim").Add(TemplateMaterials.Finish, ToyShapes.Box(size.x, size.y, size.z));
        var rim = toy.CreateStatic(owner.Transform, center);
        AddSolidBox(rim.SceneObject, Vector3.Zero, size);
    }

    private static void AddSolidBox(SceneObject owner, Vector3 center, Vector3 size)
    {
        owner.Layer = Layers.Ground;
        var box = owner.AddComponent<BoxCollider>();
        box.Center = center;
        box.Size = size;
    }

    /// <summary>Adds a trigger volume. The owner's origin is in the centre of its bottom.</summary>
    private static BoxCollider AddVolume(SceneObject owner, Vector3 size)
    {
        var volume = owner.AddComponent<BoxCollider>();
        volume.IsTrigger = true;
        volume.Center = Vector3.Up * (size.y / 2);
        volume.Size = size;
        return volume;
    }
}
