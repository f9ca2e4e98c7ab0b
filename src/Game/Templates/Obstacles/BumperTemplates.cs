/*
 * Builds five bumper templates and hands their builders to the registry under the names by which
 * they are later looked up. Each builder starts from a root object, has AddBumper put the
 * behaviour, the sound and the stars on it, and then attaches the parts that differ. Where a model
 * wobbles, it hangs below a Jiggle stored as recoil, and its renderer is stored as BumperRenderer,
 * so these two have to belong to the same part. Register must run before one of the names is used.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Templates;

/// <summary>Templates of the bumpers. Their origin is in the centre of the bottom.</summary>
internal static class BumperTemplates
{
    /// <summary>
    /// MakeCap is registered under this key and the rail stores it in capPrefab, so both have to
    /// keep using the same constant.
    /// </summary>
    private const string Cap = "Parts/Bumper Cap";

    public static void Register()
    {
        TemplateRegistry.Register("Static/RoundBumper", MakeRoundBumper);
        TemplateRegistry.Register("Static/CornerBumper", MakeCornerBumper);
        TemplateRegistry.Register("Static/BlockBumper", MakeFloorBumper);
        TemplateRegistry.Register("Static/ProceduralBumper", MakeBumperRail);
        TemplateRegistry.Register(Cap, MakeCap);
    }

    private static SceneObject MakeRoundBumper()
    {
        var block = BlockTemplate.Make("RoundBumper");
        var bumper = AddRoundBumper(block, radius: 0.78f);
        // The foot hangs on the block itself and the dome on the jiggle, so the dome wobbles while
        // the foot stays still.
        BumperToys.Foot.CreateStatic(block.Transform);
        bumper.recoil = ToyParts.AddJiggle(block.Transform, swell: new Vector3(0.28f, -0.25f, 0.28f), lean: 6);
        bumper.BumperRenderer = BumperToys.Dome.CreateMoving(bumper.recoil.Transform).GetComponent<MeshRenderer>();
        return AddFragments(block);
    }

    /// <summary>
    /// As a part that the rail refers to by name, it starts from a plain scene object instead of a
    /// block and gets no fragments.
    /// </summary>
    private static SceneObject MakeCap()
    {
        var root = new SceneObject("Cap");
        var bumper = AddRoundBumper(root, radius: 0.6f);
        bumper.recoil = ToyParts.AddJiggle(root.Transform, swell: new Vector3(0.25f, -0.2f, 0.25f));
        bumper.BumperRenderer = BumperToys.Cap.CreateMoving(bumper.recoil.Transform).GetComponent<MeshRenderer>();
        return root;
    }

    /// <summary>The collider is a sphere at the height of marbles, so that they bounce off at exact angles and none lies on it.</summary>
    private static RoundBumper AddRoundBumper(SceneObject root, float radius)
    {
        var solid = root.AddComponent<SphereCollider>();
        solid.Center = Vector3.Up * BallTemplates.Radius;
        solid.Radius = radius;
        return AddBumper<RoundBumper>(root);
    }

    /// <summary>A straight bumper along x, despite its name. Authors scale it to the length they need.</summary>
    private static SceneObject MakeCornerBumper()
    {
        var block = BlockTemplate.Make("CornerBumper");
        var bumper = AddBumper<CornerBumper>(block);
        var triggerObject = new SceneObject("Volume", block.Transform);
        bumper.trigger = triggerObject.AddComponent<TriggerCallback>();

        var marks = block.AddComponent<CornerBumperMarks>();
        marks.core = AddBox(block, height: 0.8f);
        marks.volume = AddBox(triggerObject, height: 0.75f);
        marks.volume.IsTrigger = true;

        // Creates the visible parts, among them the rubber band, which is the only one that wobbles.
        marks.Make();
        // These searches have to follow Make, because the jiggle and the renderer below it don't
        // exist before.
        bumper.recoil = block.GetComponentInChildren<Jiggle>();
        bumper.BumperRenderer = bumper.recoil!.GetComponentInChildren<MeshRenderer>();
        return AddFragments(block);
    }

    /// <summary>
    /// Lifts the centre by half the height, so that the box stands on the origin: a height of 0.8
    /// puts the centre at 0.4 and the box between 0 and 0.8.
    /// </summary>
    private static BoxCollider AddBox(SceneObject owner, float height)
    {
        var box = owner.AddComponent<BoxCollider>();
        box.Center = Vector3.Up * (height / 2);
        box.Size = new Vector3(1, height, 1);
        return box;
    }

    /// <summary>A trampoline in the floor. Marbles bounce as high as they can fall without getting dizzy.</summary>
    private static SceneObject MakeFloorBumper()
    {
        var block = BlockTemplate.Make("BlockBumper");
        var bumper = AddBumper<BlockBumper>(block);
        bumper.minForce = 9;
        // Only a trigger, not an obstacle: a flat sheet from y = 0 to 0.06 that marbles can enter.
        var volume = block.AddComponent<BoxCollider>();
        volume.IsTrigger = true;
        volume.Center = Vector3.Up * 0.03f;
        volume.Size = new Vector3(1.3f, 0.06f, 1.3f);

        BumperToys.PadFrame.CreateStatic(block.Transform);
        bumper.recoil = ToyParts.AddJiggle(block.Transform, shift: Vector3.Up * 0.42f);
        bumper.BumperRenderer = BumperToys.Pad.CreateMoving(bumper.recoil.Transform).GetComponent<MeshRenderer>();
        return AddFragments(block.WithArrow(Vector3.Up * 1.5f));
    }

    /// <summary>
    /// Leaves both mesh filters without a mesh and sets only their materials. BindFields comes
    /// last, when the cap's name and the filters are in place.
    /// </summary>
    private static SceneObject MakeBumperRail()
    {
        var block = BlockTemplate.Make("ProceduralBumper");
        block.AddComponent<RendererFragment>();
        var bumper = AddBumper<ProceduralBumper>(block);
        bumper.capPrefab = Cap;
        bumper.baseMeshFilter = AddPart("Base", BumperToys.Rubber);
        bumper.topMeshFilter = AddPart("Top", TemplateMaterials.Light);
        block.BindFields("proceduralbumper", bumper);
        return block;

        MeshFilter AddPart(string name, Material material)
        {
            var part = new SceneObject(name, block.Transform);
            part.AddComponent<MeshRenderer>().SharedMaterial = material;
            return part.AddComponent<MeshFilter>();
        }
    }

    /// <summary>
    /// Does what the bumpers share. Callers with a wobbling model set recoil and BumperRenderer
    /// afterwards.
    /// </summary>
    private static T AddBumper<T>(SceneObject root) where T : Bumper, new()
    {
        root.Layer = Layers.Ground;
        var bumper = root.AddComponent<T>();
        bumper.ContactAudioClip = Sounds.Find("bumper");
        bumper.stars = ToyParts.AddStars(root.Transform);
        return bumper;
    }

    private static SceneObject AddFragments(SceneObject root)
    {
        root.AddComponent<BumperFragment>();
        root.AddComponent<RendererFragment>();
        return root;
    }
}
