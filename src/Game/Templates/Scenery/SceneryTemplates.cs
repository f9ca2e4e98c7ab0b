using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;
using Rollendra.Game.Objects;
using Rollendra.Game.Procedural;

namespace Rollendra.Game.Templates;

/// <summary>Templates of scenery: lamps, water, tinted blocks and imported models.</summary>
internal static class SceneryTemplates
{
    private const string WaterRing = "Parts/Water Ring";

    /// <summary>Slightly less than the radius of a marble.</summary>
    private const float WaterDepth = 0.35f;

    private static readonly Material WaterPaint = MakeTransparent(new Material(name: "Water"), Color.Rgb(0x2FA8E8).WithAlpha(0.6f));

    /// <summary>Material of the rings on the water. Drawn after the water, which would otherwise cover them.</summary>
    private static readonly Material Foam = MakeTransparent(new Material(Material.Unlit, "Foam"), Color.White, queueOffset: 1);
    private static readonly Material Tint = new(name: "Tint") { Color = Color.Rgb(0xB58CE8) };

    private static readonly Toy waterModel = new Toy("Water").Add(WaterPaint, MeshShapes.Cube, size: new Vector3(1, WaterDepth, 1));
    private static readonly Toy rings = new Toy("Ring").Add(Foam, ToyShapes.Sector(1.35f, 1.6f)).Add(Foam, ToyShapes.Sector(0.85f, 1));

    private static readonly (string Id, Func<string, SceneObject> Build)[] all =
    [
        ("Light", MakeLamp),
        ("Water", MakeWater),
        ("TintedBlock", MakeTintedBlock),
        ("Model", MakeModel),
    ];

    public static void Register()
    {
        TemplateRegistry.Register(WaterRing, MakeWaterRing);
        foreach (var (id, build) in all) TemplateRegistry.Register($"Static/{id}", () => build(id));
    }

    /// <summary>A light. As a spotlight, it shines along z. It stays on in the level editor, so that authors see its effect.</summary>
    private static SceneObject MakeLamp(string id)
    {
        var item = BlockTemplate.Make(id).WithArrow(Vector3.Forward * 1.5f);
        var block = item.AddComponent<LightBlock>();
        block.light = item.AddComponent<Light>();
        block.light.Color = Color.Rgb(0xFFE2B0);
        block.light.SpotAngle = 60;

        // The palette's pictures are taken in the middle of the level, but have to look the same in all of them.
        block.light.CullingMask = ~Layers.Mask(Layers.BlockPreview, Layers.TransparentFX);
        item.BindFields("light", block);
        item.AddComponent<LightSphereFragment>().light = block.light;
        item.GetComponent<AutoBindFragment>()!.DontDisable = true;
        return item;
    }

    /// <summary>Shallow water to be placed on a floor. The origin is in the centre of its bottom.</summary>
    private static SceneObject MakeWater(string id)
    {
        var block = BlockTemplate.Make(id);
        block.AddComponent<TintFragment>().mr = waterModel.CreateStatic(block.Transform, Vector3.Up * (WaterDepth / 2));

        var surface = new SceneObject("Surface", block.Transform).AddComponent<WaterRippleSurface>();
        surface.Transform.LocalPosition = Vector3.Up * WaterDepth;
        surface.WaterRipplePrefab = WaterRing;
        surface.Splash = Sounds.Find("splash");
        var volume = surface.SceneObject.AddComponent<BoxCollider>();
        volume.IsTrigger = true;
        volume.Center = Vector3.Down * (WaterDepth / 2);
        volume.Size = new Vector3(1, WaterDepth, 1);
        return block;
    }

    private static SceneObject MakeWaterRing()
    {
        var root = new SceneObject("Water Ring");
        root.AddComponent<WaterRingAnimation>().Ring = rings.CreateStatic(root.Transform);

        var drops = new SceneObject("Drops", root.Transform).AddComponent<ParticleSystem>();
        drops.Transform.LocalEulerAngles = new Vector3(-90, 0, 0);
        drops.Shape = ParticleShape.Speck;
        drops.Emission = false;
        drops.ShadowCasting = ShadowCastingMode.Off;
        drops.Lifetime = 0.55f;
        drops.Speed = 5;
        drops.Spread = 0.4f;
        drops.FallAcceleration = 18;
        drops.StartSize = 0.09f;
        drops.EndSize = 0.04f;
        drops.EndColor = Color.Rgb(0xBFE9F7);
        drops.SceneObject.AddComponent<EmitOnStart>().Count = 26;
        return root;
    }

    private static SceneObject MakeTintedBlock(string id)
    {
        var block = BlockTemplate.Make(id);
        block.Layer = Layers.Ground;
        block.AddComponent<MeshFilter>();
        var renderer = block.AddComponent<MeshRenderer>();

        // One material for the top of the block and one for the other faces.
        renderer.SharedMaterials = [Tint, Tint];
        block.BindFields("block", block.AddComponent<ProceduralBlock>());
        block.AddComponent<TintFragment>().mr = renderer;
        return block;
    }

    /// <summary>A model that the author imports from a file. Until then, the level editor shows only an outline.</summary>
    private static SceneObject MakeModel(string id)
    {
        var block = BlockTemplate.MakeVolume(id);
        block.Layer = Layers.Ground;
        var model = block.AddComponent<ModelImport>();
        block.BindFields("model", model);
        model.rendererFragment = block.AddComponent<RendererFragment>();
        return block;
    }

    /// <param name="queueOffset">Materials with a higher offset are drawn later, regardless of their distance from the camera.</param>
    private static Material MakeTransparent(Material material, Color color, int queueOffset = 0)
    {
        material.Color = color;
        material.SetFloat("_Glossiness", 1);
        material.SetupMaterialWithBlendMode(MaterialExtensions.Mode.Fade);
        material.SetFloat("_ZWrite", 0);
        material.RenderQueue += queueOffset;
        return material;
    }
}
