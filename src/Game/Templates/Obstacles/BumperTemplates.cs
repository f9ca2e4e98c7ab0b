using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Templates;

/// <summary>The four kinds of bumper. The origin of each is the middle of its bottom.</summary>
internal static class BumperTemplates
{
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
        var made = BlockTemplate.Make("RoundBumper");
        var bumper = AddRoundBumper(made, radius: 0.78f);
        BumperToys.Foot.CreateStatic(made.Transform);
        bumper.recoil = ToyParts.AddJiggle(made.Transform, swell: new Vector3(0.28f, -0.25f, 0.28f), lean: 6);
        bumper.BumperRenderer = BumperToys.Dome.CreateMoving(bumper.recoil.Transform).GetComponent<MeshRenderer>();
        return AddFragments(made);
    }

    private static SceneObject MakeCap()
    {
        var made = new SceneObject("Cap");
        var bumper = AddRoundBumper(made, radius: 0.6f);
        bumper.recoil = ToyParts.AddJiggle(made.Transform, swell: new Vector3(0.25f, -0.2f, 0.25f));
        bumper.BumperRenderer = BumperToys.Cap.CreateMoving(bumper.recoil.Transform).GetComponent<MeshRenderer>();
        return made;
    }

    /// <summary>The collider is a sphere at the height of marbles: they bounce off at exact angles, and none can lie on it.</summary>
    private static RoundBumper AddRoundBumper(SceneObject made, float radius)
    {
        var solid = made.AddComponent<SphereCollider>();
        solid.Center = Vector3.Up * BallTemplates.Radius;
        solid.Radius = radius;
        return AddBumper<RoundBumper>(made);
    }

    /// <summary>Lies along x; authors stretch it to the length they need.</summary>
    private static SceneObject MakeCornerBumper()
    {
        var made = BlockTemplate.Make("CornerBumper");
        var bumper = AddBumper<CornerBumper>(made);
        var volume = new SceneObject("Volume", made.Transform);
        bumper.trigger = volume.AddComponent<TriggerCallback>();

        var marks = made.AddComponent<CornerBumperMarks>();
        marks.core = AddBox(made, height: 0.8f);
        marks.volume = AddBox(volume, height: 0.75f);
        marks.volume.IsTrigger = true;
        marks.Make();
        bumper.recoil = made.GetComponentInChildren<Jiggle>();
        bumper.BumperRenderer = bumper.recoil!.GetComponentInChildren<MeshRenderer>();
        return AddFragments(made);
    }

    private static BoxCollider AddBox(SceneObject owner, float height)
    {
        var box = owner.AddComponent<BoxCollider>();
        box.Center = Vector3.Up * (height / 2);
        box.Size = new Vector3(1, height, 1);
        return box;
    }

    /// <summary>Lies flat and throws marbles up, as high as they can fall without getting dizzy.</summary>
    private static SceneObject MakeFloorBumper()
    {
        var made = BlockTemplate.Make("BlockBumper");
        var bumper = AddBumper<BlockBumper>(made);
        bumper.minForce = 9;
        var volume = made.AddComponent<BoxCollider>();
        volume.IsTrigger = true;
        volume.Center = Vector3.Up * 0.03f;
        volume.Size = new Vector3(1.3f, 0.06f, 1.3f);

        BumperToys.PadFrame.CreateStatic(made.Transform);
        bumper.recoil = ToyParts.AddJiggle(made.Transform, shift: Vector3.Up * 0.42f);
        bumper.BumperRenderer = BumperToys.Pad.CreateMoving(bumper.recoil.Transform).GetComponent<MeshRenderer>();
        return AddFragments(made.WithArrow(Vector3.Up * 1.5f));
    }

    private static SceneObject MakeBumperRail()
    {
        var made = BlockTemplate.Make("ProceduralBumper");
        made.AddComponent<RendererFragment>();
        var bumper = AddBumper<ProceduralBumper>(made);
        bumper.capPrefab = Cap;
        bumper.baseMeshFilter = AddPart("Base", BumperToys.Rubber);
        bumper.topMeshFilter = AddPart("Top", TemplateMaterials.Light);
        made.BindFields("proceduralbumper", bumper);
        return made;

        MeshFilter AddPart(string name, Material material)
        {
            var part = new SceneObject(name, made.Transform);
            part.AddComponent<MeshRenderer>().SharedMaterial = material;
            return part.AddComponent<MeshFilter>();
        }
    }

    private static T AddBumper<T>(SceneObject made) where T : Bumper, new()
    {
        made.Layer = Layers.Ground;
        var bumper = made.AddComponent<T>();
        bumper.ContactAudioClip = Sounds.Find("bumper");
        bumper.stars = ToyParts.AddStars(made.Transform);
        return bumper;
    }

    private static SceneObject AddFragments(SceneObject made)
    {
        made.AddComponent<BumperFragment>();
        made.AddComponent<RendererFragment>();
        return made;
    }
}
