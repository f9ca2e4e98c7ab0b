using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Templates;

namespace Rollendra.Game.Scenes;

/// <summary>Every piece of track in one run that a marble rolls down by itself.</summary>
public sealed class TrackGallery : Component
{
    private const string Bend = "False|0,0,0& 0,0,0& 0,0,3.865993& Connected& 0|-7,-1.5,7& 3.865993,0,0& 0,0,0& Connected& 0";

    /// <summary>Template, place, turn about the upright axis, and what else its block stores.</summary>
    private static readonly (string Id, Vector3 Place, float Turn, string Attributes)[] pieces =
    [
        // A slope with rims gives the first push.
        ("Block", new(2, 0, -8), 180, "transform_0_scale=4,1,8; block_0_slope=1"),
        ("Rim", new(2.5f, 0.5f, -8), 180, "transform_0_scale=0.5,1,8; block_0_slope=1"),
        ("Rim", new(-2, 0.5f, -8), 180, "transform_0_scale=0.5,1,8; block_0_slope=1"),

        ("BoxCurve", new(0, -1, 0), 0, $"boxcurve_0_curve={Bend}; boxcurve_0_segments=15,1; boxcurve_0_size=4,0.5; boxcurve_0_offset=-2,0"),
        ("RimCurve", new(0, -1, 0), 0, $"boxcurve_0_curve={Bend}; boxcurve_0_segments=15,1; boxcurve_0_size=0.5,1; boxcurve_0_offset=2,0.5"),
        ("RimCurve", new(0, -1, 0), 0, $"boxcurve_0_curve={Bend}; boxcurve_0_segments=15,1; boxcurve_0_size=0.5,1; boxcurve_0_offset=-2.5,0.5"),

        // A gutter that grows out of the floor leads the marble to its middle.
        ("EasySlide", new(-7, -2.5f, 7), 270, "easyslide_0_profilecurve=False|2,1.2,0& 0,0,0& 0,-0.7,0& Connected& 0"
            + "|0,0,0& 1.1,0,0& -1.1,0,0& Connected& 0|-2,1.2,0& 0,-0.7,0& 0,0,0& Connected& 0; "
            + "easyslide_0_enablefalloff=True; easyslide_0_profilefalloffcurveaxis=Y; "
            + "easyslide_0_profilefalloffcurve=False|0,0,0& 0,0,0& 0.3,0,0& Connected& 0|1,1,0& -0.3,0,0& 0,0,0& Connected& 0"),
        ("Tube", new(-17, -3.45f, 7), 270, "tube_0_bands=5"),
        ("Rail", new(-25, -5.5f, 7), 270, "rail_0_curveoffset=0.38,0"),
        ("Rail", new(-25, -5.5f, 7), 270, "rail_0_curveoffset=-0.38,0"),
        ("SlideBlock", new(-33, -6f, 7), 90, ""),
        ("StraightSlide", new(-41, -8f, 13), 270, ""),
        ("Disc", new(-39, -10.01f, 24), 0, "circularblock_0_size=3,0.5,3"),
        ("FreeSlide", new(-39, -10f, 27), 0, ""),
    ];

    /// <summary>The marble that runs down the track.</summary>
    public SceneObject Marble { get; private set; } = null!;

    public static void Build()
    {
        Light.MakeSun();
        new SceneObject("Track").AddComponent<TrackGallery>();
    }

    /// <summary>Blocks are loaded once the scene stands and everything in it is awake.</summary>
    protected override void Start()
    {
        foreach (var (id, place, turn, attributes) in pieces) Place(id, place, turn, attributes);
        Marble = MakeMarble(new Vector3(0.2f, 0.5f, -7));

        var camera = new SceneObject("Camera") { Tag = Tags.MainCamera };
        camera.AddComponent<Camera>().FieldOfView = 35;
        var follow = camera.AddComponent<Follow>();
        (follow.Following, follow.Offset, follow.SmoothFollow) = (Marble.Transform, new Vector3(9, 14, -9), false);
    }

    private static void Place(string id, Vector3 place, float turn, string attributes)
    {
        var isRim = id.StartsWith("Rim", StringComparison.Ordinal);
        var block = TemplateRegistry.Create(id switch { "Rim" => "Static/Block", "RimCurve" => "Static/BoxCurve", _ => $"Static/{id}" });
        if (isRim) block.GetComponent<MeshRenderer>()!.SharedMaterials = [TemplateMaterials.Light, TemplateMaterials.Light];

        var values = attributes.Split("; ", StringSplitOptions.RemoveEmptyEntries).Select(pair => pair.Split('='))
            .ToDictionary(pair => pair[0], pair => pair[1]);
        foreach (var fragment in block.GetComponents<BlockFragment>()) fragment.Load(values);
        block.Transform.SetPositionAndRotation(place, Quaternion.Euler(0, turn, 0));
        foreach (var part in block.GetComponents<IBlockLoaded>()) part.OnLoaded();
    }

    private static SceneObject MakeMarble(Vector3 place)
    {
        var marble = new SceneObject("Marble");
        marble.Transform.Position = place;
        marble.AddComponent<MeshFilter>().SharedMesh = MeshShapes.Sphere;
        marble.AddComponent<MeshRenderer>().SharedMaterials = [new Material(name: "Marble") { Color = Color.Rgb(0xFF3333) }];
        marble.Transform.LocalScale = Vector3.One * 0.82f;
        var collider = marble.AddComponent<SphereCollider>();
        (collider.Radius, collider.Surface) = (0.5f, Surface.Marble());
        var body = marble.AddComponent<Rigidbody>();
        (body.Mass, body.MaxAngularVelocity) = (1, 50);
        marble.AddComponent<ConstantForce>().Force = new Vector3(0, -50, 0);
        return marble;
    }
}
