/*
 * Builds the zones and devices that act on marbles, along with text blocks and editor labels, and
 * registers their build functions. Register first adds three shared templates under paths of their
 * own, then the table entries under "Static/". The fan and the hint zone don't build their blades
 * or messages themselves: they store the path of a shared template. Zones that fill a volume start
 * from BlockTemplate.MakeVolume and get a coloured outline, while the others start from
 * BlockTemplate.Make and add the colliders they need.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;
using Rollendra.Game.Objects;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Templates;

/// <summary>Templates of zones and devices that affect marbles inside them, such as fans, teleports and gravity zones.</summary>
internal static class ZoneTemplates
{
    /// <summary>
    /// The id becomes the end of the registry path and is passed to the build method, so "Fan" is
    /// registered as "Static/Fan" and built by MakeFan("Fan").
    /// </summary>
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

    /// <summary>
    /// Used both to register the blade and as the fan's bladePrefab. The shared constant keeps the
    /// two equal; with different paths, the fan would refer to a template that isn't registered
    /// here.
    /// </summary>
    private const string Blade = "Parts/Fan Blade";
    private const string LineLabel = "Snap Text To Line Renderer";
    /// <summary>
    /// Links the registration to HintZone.messagePrefab in the same way.
    /// </summary>
    private const string Message = "Parts/World Message";

    public static void Register()
    {
        // The blade is created without a parent, unlike the fixed parts of the fan, which are
        // attached to its block at once.
        TemplateRegistry.Register(Blade, () => ToyParts.CreatePart("Blade", null, FanMeshes.Blade, TemplateMaterials.Accent).SceneObject);
        TemplateRegistry.Register(Message, static () => Widgets.View<WorldMessage>().SceneObject);
        TemplateRegistry.Register(LineLabel, MakeLineLabel);
        foreach (var (id, build) in all) TemplateRegistry.Register($"Static/{id}", () => build(id));
    }

    /// <summary>Like a track block, it has its origin at a corner and extends to +x and -z.</summary>
    private static SceneObject MakeSpeedStrip(string id)
    {
        var block = BlockTemplate.Make(id);
        var volume = block.AddComponent<BoxCollider>();
        volume.IsTrigger = true;
        // Centre and size give a box from (0, 0, -1) to (1, 0.5, 0), which puts the block's origin
        // at a corner. If the size changes, the centre has to move by half of the difference.
        volume.Center = new Vector3(0.5f, 0.25f, -0.5f);
        volume.Size = new Vector3(1, 0.5f, 1);

        // Each build makes its own material, which goes to both the zone and the renderer below.
        // Its two colours are taken from the toy materials.
        var material = new Material(Material.SpeedStrip, "Speed Strip");
        material.SetColor("_PrimaryColor", TemplateMaterials.Accent.Color);
        material.SetColor("_SecondaryColor", TemplateMaterials.Medium.Color);
        var zone = block.AddComponent<SpeedUpZone>();
        // The filter gets no mesh here; the zone receives a reference to it.
        zone.mf = block.AddComponent<MeshFilter>();
        zone.material = material;
        var renderer = block.AddComponent<MeshRenderer>();
        renderer.SharedMaterial = material;
        renderer.ShadowCasting = ShadowCastingMode.Off;
        block.AddComponent<SpeedUpZoneFragment>();
        return block;
    }

    /// <summary>A round hole in the floor. The rotation of its destination determines in which direction marbles leave.</summary>
    private static SceneObject MakeTeleport(string id)
    {
        var block = BlockTemplate.Make(id);
        var mouth = block.AddComponent<SphereCollider>();
        mouth.IsTrigger = true;
        // The sphere reaches from 0.1 below the origin to 0.9 above it, so it overlaps the floor
        // around the hole slightly.
        mouth.Center = new Vector3(0, 0.4f, 0);
        mouth.Radius = 0.5f;
        block.AddComponent<Teleport>().sound = Sounds.Find("teleport");
        block.AddComponent<TeleportFragment>();

        block.AddComponent<TeleportMarks>().Make();
        block.AddComponent<RendererFragment>();
        return block;
    }

    /// <summary>A fan that blows along x from its origin. It isn't solid: if it lies in a floor, marbles can roll over it.</summary>
    private static SceneObject MakeFan(string id)
    {
        // The arrow points along +x, the direction in which the fan blows, and is 2 units long.
        var block = BlockTemplate.Make(id).WithArrow(Vector3.Right * 2);
        var fan = block.AddComponent<Fan>();
        ToyParts.CreatePart("Housing", block.Transform, FanMeshes.Housing, TemplateMaterials.White);
        ToyParts.CreatePart("Frame", block.Transform, FanMeshes.Frame, TemplateMaterials.Medium);
        fan.hub = ToyParts.CreatePart("Hub", block.Transform, FanMeshes.Hub, TemplateMaterials.Accent);
        fan.bladePrefab = Blade;
        // An empty container for the blades, separate from the housing and frame so that these
        // stay still while it turns. Its axis is x, in line with the stream, and it sits 0.13 in
        // front of the origin.
        fan.bladeContainer = new SceneObject("Blades", block.Transform).AddComponent<RotateAround>();
        fan.bladeContainer.Axis = Vector3.Right;
        fan.bladeContainer.Transform.LocalPosition = new Vector3(0.13f, 0, 0);

        var stream = new SceneObject("Stream", block.Transform);
        // The assignment gives the same zone to the fan and to the local variable. The collider
        // and the wind effect are attached before the length, radius, force and shape are set, so
        // they exist whenever one of those setters runs. No size is given to the collider here.
        var zone = fan.forceZone = stream.AddComponent<FanForceZone>();
        zone.collider = stream.AddComponent<BoxCollider>();
        zone.collider.IsTrigger = true;
        zone.wind = EffectTemplates.Wind(stream.Transform);
        zone.Length = 6;
        zone.Radius = 1;
        zone.Force = 80;
        zone.AreaShape = FanForceZone.Shape.Circle;
        block.BindFields("fan", fan);
        block.AddComponent<RendererFragment>();
        return block;
    }

    private static SceneObject MakeForceZone(string id)
    {
        // The arrow lies along +z, like the default force of (0, 0, 20) below. If one default
        // changes direction, the other has to follow.
        var block = BlockTemplate.MakeVolume(id).WithOutline(0xF2B100).WithArrow<RenderForceFragment>(Vector3.Forward * 2);
        var zone = block.AddComponent<ForceZone>();
        zone.force = new Vector3(0, 0, 20);
        // The fragment gets a reference to the zone, which has to be added first.
        block.AddComponent<ForceZoneFragment>().zone = zone;
        block.AddComponent<ForceMarks>().Make();
        return block;
    }

    private static SceneObject MakeFrictionZone(string id)
    {
        var block = BlockTemplate.MakeVolume(id).WithOutline(0x14B8E6);
        var zone = block.AddComponent<FrictionZone>();
        zone.Friction = 0.2f;
        block.AddComponent<FrictionZoneFragment>().zone = zone;
        block.AddComponent<FrictionMarks>().Make();
        block.AddComponent<RendererFragment>();
        return block;
    }

    private static SceneObject MakeGravityZone(string id)
    {
        // WithArrow has to stay in this chain: the next statement fetches the RenderLineFragment
        // without a null check to move its start.
        var block = BlockTemplate.MakeVolume(id).WithOutline(0xB56BFF).WithArrow(Vector3.Down);

        // Start at the top of the zone. From its centre, the arrow would point into the floor.
        block.GetComponent<RenderLineFragment>()!.start = Vector3.Up;
        block.AddComponent<GravityZone>();
        block.AddComponent<GravityMarks>().Make();
        return block;
    }

    private static SceneObject MakeInvincibleZone(string id)
    {
        var block = BlockTemplate.MakeVolume(id).WithOutline(0x1FBF57);
        var zone = block.AddComponent<InvincibleZone>();
        // Set on the zone before the fragment receives it.
        zone.MaxForce = 1000;
        block.AddComponent<InvincibleZoneFragment>().zone = zone;
        return block;
    }

    private static SceneObject MakeHintZone(string id)
    {
        var block = BlockTemplate.MakeVolume(id).WithOutline(0xFF8A2B);
        var zone = block.AddComponent<HintZone>();
        zone.messagePrefab = Message;
        // A separate child serves as the parent for messages, which keeps them apart from the
        // block's other children.
        zone.messageParent = new SceneObject("Message", block.Transform).Transform;
        block.AddComponent<HintZoneFragment>();
        return block;
    }

    private static SceneObject MakeGrid(string id)
    {
        var block = BlockTemplate.Make(id);
        // C# evaluates the left side first, so the fragment is added before the zone. In the other
        // zones with such a reference, the zone comes first.
        block.AddComponent<GridZoneFragment>().zone = block.AddComponent<GridZone>();
        return block;
    }

    /// <summary>An upright text, to be read from -z.</summary>
    private static SceneObject MakeText(string id)
    {
        var item = BlockTemplate.Make(id);
        var text = item.AddComponent<WorldText>();
        text.Text = "TEXT";
        text.Size = new Vector2(6, 1.5f);
        text.FontSize = 12;
        text.OutlineColor = Style.Ink0;
        text.OutlineWidth = 0.25f;
        // The TextBlock is what BindFields gets, not the WorldText. It needs the reference in
        // textField to reach the text.
        var block = item.AddComponent<TextBlock>();
        block.textField = text;
        item.BindFields("text", block);
        return item;
    }

    /// <summary>The label of a line or circle that the level editor draws, such as the range of an enemy.</summary>
    private static SceneObject MakeLineLabel()
    {
        // A plain object without BlockTemplate, since it isn't a block to be placed in a level. It
        // has no text of its own at first.
        var root = new SceneObject("Label");
        var text = root.AddComponent<WorldText>();
        text.Size = new Vector2(6, 0.6f);
        text.FontSize = 5;
        text.OutlineWidth = 0.25f;
        root.AddComponent<SnapTextToLineRenderer>().text = text;
        return root;
    }
}
