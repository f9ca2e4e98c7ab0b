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
        TemplateRegistry.Register("Static/RoundBumper", Round);
        TemplateRegistry.Register("Static/CornerBumper", Corner);
        TemplateRegistry.Register("Static/BlockBumper", Pad);
        TemplateRegistry.Register("Static/ProceduralBumper", Rail);
        TemplateRegistry.Register(Cap, MakeCap);
    }

    private static SceneObject Round()
    {
        var made = BlockTemplate.Make("RoundBumper");
        var bumper = AddRound(made, radius: 0.78f);
        BumperToys.Foot.Stand(made.Transform);
        bumper.recoil = ToyParts.Springy(made.Transform, swell: new Vector3(0.28f, -0.25f, 0.28f), lean: 6);
        bumper.BumperRenderer = BumperToys.Dome.Hang(bumper.recoil.Transform).GetComponent<MeshRenderer>();
        return Finish(made);
    }

    private static SceneObject MakeCap()
    {
        var made = new SceneObject("Cap");
        var bumper = AddRound(made, radius: 0.6f);
        bumper.recoil = ToyParts.Springy(made.Transform, swell: new Vector3(0.25f, -0.2f, 0.25f));
        bumper.BumperRenderer = BumperToys.Cap.Hang(bumper.recoil.Transform).GetComponent<MeshRenderer>();
        return made;
    }

    /// <summary>The collider is a sphere at the height of marbles: they bounce off at exact angles, and none can lie on it.</summary>
    private static RoundBumper AddRound(SceneObject made, float radius)
    {
        var solid = made.AddComponent<SphereCollider>();
        solid.Center = Vector3.Up * BallTemplates.Radius;
        solid.Radius = radius;
        return Add<RoundBumper>(made);
    }

    /// <summary>Lies along x; authors stretch it to the length they need.</summary>
    private static SceneObject Corner()
    {
        var made = BlockTemplate.Make("CornerBumper");
        var bumper = Add<CornerBumper>(made);
        var volume = new SceneObject("Volume", made.Transform);
        bumper.trigger = volume.AddComponent<TriggerCallback>();

        var marks = made.AddComponent<CornerBumperMarks>();
        marks.core = AddBox(made, height: 0.8f);
        marks.volume = AddBox(volume, height: 0.75f);
        marks.volume.IsTrigger = true;
        marks.Make();
        bumper.recoil = made.GetComponentInChildren<Jiggle>();
        bumper.BumperRenderer = bumper.recoil!.GetComponentInChildren<MeshRenderer>();
        return Finish(made);
    }

    private static BoxCollider AddBox(SceneObject owner, float height)
    {
        var box = owner.AddComponent<BoxCollider>();
        box.Center = Vector3.Up * (height / 2);
        box.Size = new Vector3(1, height, 1);
        return box;
    }

    /// <summary>Lies flat and throws marbles up, as high as they can fall without getting dizzy.</summary>
    private static SceneObject Pad()
    {
        var made = BlockTemplate.Make("BlockBumper");
        var bumper = Add<BlockBumper>(made);
        bumper.minForce = 9;
        var volume = made.AddComponent<BoxCollider>();
        volume.IsTrigger = true;
        volume.Center = Vector3.Up * 0.03f;
        volume.Size = new Vector3(1.3f, 0.06f, 1.3f);

        BumperToys.PadFrame.Stand(made.Transform);
        bumper.recoil = ToyParts.Springy(made.Transform, shift: Vector3.Up * 0.42f);
        bumper.BumperRenderer = BumperToys.Pad.Hang(bumper.recoil.Transform).GetComponent<MeshRenderer>();
        return Finish(made.Pointing(Vector3.Up * 1.5f));
    }

    private static SceneObject Rail()
    {
        var made = BlockTemplate.Make("ProceduralBumper");
        made.AddComponent<RendererFragment>();
        var bumper = Add<ProceduralBumper>(made);
        bumper.capPrefab = Cap;
        bumper.baseMeshFilter = Holder("Base", BumperToys.Rubber);
        bumper.topMeshFilter = Holder("Top", TemplateMaterials.Light);
        made.Bind("proceduralbumper", bumper);
        return made;

        MeshFilter Holder(string name, Material material)
        {
            var part = new SceneObject(name, made.Transform);
            part.AddComponent<MeshRenderer>().SharedMaterial = material;
            return part.AddComponent<MeshFilter>();
        }
    }

    private static T Add<T>(SceneObject made) where T : Bumper, new()
    {
        made.Layer = Layers.Ground;
        var bumper = made.AddComponent<T>();
        bumper.ContactAudioClip = Sounds.Find("bumper");
        bumper.stars = ToyParts.Stars(made.Transform);
        return bumper;
    }

    private static SceneObject Finish(SceneObject made)
    {
        made.AddComponent<BumperFragment>();
        made.AddComponent<RendererFragment>();
        return made;
    }
}
