using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;
using Rollendra.Game.Objects;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Templates;

/// <summary>What acts on the marbles that come near: it pushes them, carries them off, or changes how they roll.</summary>
internal static class ZoneTemplates
{
    private static readonly (string Id, Func<string, SceneObject> Build)[] all =
    [
        ("SpeedStrip", MakeSpeedStrip),
        ("Teleport", MakeTeleport),
        ("Fan", MakeFan),
        ("ForceZone", MakeForceZone),
        ("FrictionZone", MakeFrictionZone),
        ("GravityZone", MakeGravityZone),
        ("InvincibleZone", MakeInvincibleZone),
        ("HintZone", MakeHintZone),
        ("Grid", MakeGrid),
        ("Text", MakeText),
    ];

    private const string Blade = "Parts/Fan Blade";
    private const string LineLabel = "Snap Text To Line Renderer";
    private const string Message = "Parts/World Message";

    public static void Register()
    {
        TemplateRegistry.Register(Blade, () => ToyParts.CreatePart("Blade", null, FanMeshes.Blade, TemplateMaterials.Accent).SceneObject);
        TemplateRegistry.Register(Message, static () => Widgets.View<WorldMessage>().SceneObject);
        TemplateRegistry.Register(LineLabel, MakeLineLabel);
        foreach (var (id, build) in all) TemplateRegistry.Register($"Static/{id}", () => build(id));
    }

    /// <summary>Lies like a block: its corner is the origin, and it reaches to the right and back.</summary>
    private static SceneObject MakeSpeedStrip(string id)
    {
        var made = BlockTemplate.Make(id);
        var volume = made.AddComponent<BoxCollider>();
        volume.IsTrigger = true;
        volume.Center = new Vector3(0.5f, 0.25f, -0.5f);
        volume.Size = new Vector3(1, 0.5f, 1);

        var material = new Material(Material.SpeedStrip, "Speed Strip");
        material.SetColor("_PrimaryColor", TemplateMaterials.Accent.Color);
        material.SetColor("_SecondaryColor", TemplateMaterials.Medium.Color);
        var zone = made.AddComponent<SpeedUpZone>();
        zone.mf = made.AddComponent<MeshFilter>();
        zone.material = material;
        var renderer = made.AddComponent<MeshRenderer>();
        renderer.SharedMaterial = material;
        renderer.ShadowCasting = ShadowCastingMode.Off;
        made.AddComponent<SpeedUpZoneFragment>();
        return made;
    }

    /// <summary>Lies flat. The rotation of its destination decides in which direction the balls leave.</summary>
    private static SceneObject MakeTeleport(string id)
    {
        var made = BlockTemplate.Make(id);
        var mouth = made.AddComponent<SphereCollider>();
        mouth.IsTrigger = true;
        mouth.Center = new Vector3(0, 0.4f, 0);
        mouth.Radius = 0.5f;
        made.AddComponent<Teleport>().sound = Sounds.Find("teleport");
        made.AddComponent<TeleportFragment>();

        made.AddComponent<TeleportMarks>().Make();
        made.AddComponent<RendererFragment>();
        return made;
    }

    /// <summary>Blows along its x axis, from the plane of its origin. If it lies in a floor, marbles can roll over it.</summary>
    private static SceneObject MakeFan(string id)
    {
        var made = BlockTemplate.Make(id).WithArrow(Vector3.Right * 2);
        var fan = made.AddComponent<Fan>();
        ToyParts.CreatePart("Housing", made.Transform, FanMeshes.Housing, TemplateMaterials.White);
        ToyParts.CreatePart("Frame", made.Transform, FanMeshes.Frame, TemplateMaterials.Medium);
        fan.hub = ToyParts.CreatePart("Hub", made.Transform, FanMeshes.Hub, TemplateMaterials.Accent);
        fan.bladePrefab = Blade;
        fan.bladeContainer = new SceneObject("Blades", made.Transform).AddComponent<RotateAround>();
        fan.bladeContainer.Axis = Vector3.Right;
        fan.bladeContainer.Transform.LocalPosition = new Vector3(0.13f, 0, 0);

        var stream = new SceneObject("Stream", made.Transform);
        var zone = fan.forceZone = stream.AddComponent<FanForceZone>();
        zone.collider = stream.AddComponent<BoxCollider>();
        zone.collider.IsTrigger = true;
        zone.wind = EffectTemplates.Wind(stream.Transform);
        zone.Length = 6;
        zone.Radius = 1;
        zone.Force = 80;
        zone.AreaShape = FanForceZone.Shape.Circle;
        made.BindFields("fan", fan);
        made.AddComponent<RendererFragment>();
        return made;
    }

    private static SceneObject MakeForceZone(string id)
    {
        var made = BlockTemplate.MakeVolume(id).WithOutline(0xF2B100).WithArrow<RenderForceFragment>(Vector3.Forward * 2);
        var zone = made.AddComponent<ForceZone>();
        zone.force = new Vector3(0, 0, 20);
        made.AddComponent<ForceZoneFragment>().zone = zone;
        made.AddComponent<ForceMarks>().Make();
        return made;
    }

    private static SceneObject MakeFrictionZone(string id)
    {
        var made = BlockTemplate.MakeVolume(id).WithOutline(0x14B8E6);
        var zone = made.AddComponent<FrictionZone>();
        zone.Friction = 0.2f;
        made.AddComponent<FrictionZoneFragment>().zone = zone;
        made.AddComponent<FrictionMarks>().Make();
        made.AddComponent<RendererFragment>();
        return made;
    }

    private static SceneObject MakeGravityZone(string id)
    {
        var made = BlockTemplate.MakeVolume(id).WithOutline(0xB56BFF).WithArrow(Vector3.Down);

        // From the middle, the arrow would end in the floor.
        made.GetComponent<RenderLineFragment>()!.start = Vector3.Up;
        made.AddComponent<GravityZone>();
        made.AddComponent<GravityMarks>().Make();
        return made;
    }

    private static SceneObject MakeInvincibleZone(string id)
    {
        var made = BlockTemplate.MakeVolume(id).WithOutline(0x1FBF57);
        var zone = made.AddComponent<InvincibleZone>();
        zone.MaxForce = 1000;
        made.AddComponent<InvincibleZoneFragment>().zone = zone;
        return made;
    }

    private static SceneObject MakeHintZone(string id)
    {
        var made = BlockTemplate.MakeVolume(id).WithOutline(0xFF8A2B);
        var zone = made.AddComponent<HintZone>();
        zone.messagePrefab = Message;
        zone.messageParent = new SceneObject("Message", made.Transform).Transform;
        made.AddComponent<HintZoneFragment>();
        return made;
    }

    private static SceneObject MakeGrid(string id)
    {
        var made = BlockTemplate.Make(id);
        made.AddComponent<GridZoneFragment>().zone = made.AddComponent<GridZone>();
        return made;
    }

    /// <summary>Stands upright, and can be read by looking along its z axis.</summary>
    private static SceneObject MakeText(string id)
    {
        var made = BlockTemplate.Make(id);
        var text = made.AddComponent<WorldText>();
        text.Text = "TEXT";
        text.Size = new Vector2(6, 1.5f);
        text.FontSize = 12;
        text.OutlineColor = Style.Ink0;
        text.OutlineWidth = 0.25f;
        var block = made.AddComponent<TextBlock>();
        block.textField = text;
        made.BindFields("text", block);
        return made;
    }

    /// <summary>Says in the level editor what a line means.</summary>
    private static SceneObject MakeLineLabel()
    {
        var made = new SceneObject("Label");
        var text = made.AddComponent<WorldText>();
        text.Size = new Vector2(6, 0.6f);
        text.FontSize = 5;
        text.OutlineWidth = 0.25f;
        made.AddComponent<SnapTextToLineRenderer>().text = text;
        return made;
    }
}
