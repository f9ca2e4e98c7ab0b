/*
 * Assembles a downhill run, and a set of variants beside it, from two tables of block templates,
 * then lets a marble roll without any control. Build only prepares light, background and fog;
 * Start does the rest. There, Place turns each table row into a block by passing its attributes to
 * the block's fragments, much like reading a saved level. The marble is made after the track and
 * before the camera that follows it. Positions in the tables are worked out by hand, so moving one
 * piece of the run means moving the pieces after it.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Procedural;
using Rollendra.Game.Templates;

namespace Rollendra.Tools.Galleries;

/// <summary>Every piece of track in one run that a marble rolls down by itself.</summary>
public sealed class TrackGallery : Component
{
    /// <summary>
    /// A quarter circle of radius 7 that sets out along z, ends heading towards negative x and
    /// drops by 1.5. The handles of 3.866 are 0.5523 times the radius, the usual Bézier fit for a
    /// quarter circle. Placed at (0, -2.5, 16), it ends at (-7, -4, 23), which is the position of
    /// the EasySlide that comes next; a change here must be carried over to that position.
    /// </summary>
    private const string Bend = "False|0,0,0& 0,0,0& 0,0,3.865993& Connected& 0|-7,-1.5,7& 3.865993,0,0& 0,0,0& Connected& 0";

    /// <summary>As wide as a lane with its rims.</summary>
    private const string Gutter = "False|2.5,1.2,0& 0,0,0& 0,0,0& Connected& 0|2,1.2,0& 0,0,0& -0.4,0,0& Connected& 0"
        + "|0,0,0& 1.7,0,0& -1.7,0,0& Connected& 0|-2,1.2,0& 0.4,0,0& 0,0,0& Connected& 0|-2.5,1.2,0& 0,0,0& 0,0,0& Connected& 0";

    /// <summary>A circle of radius 7 that begins and ends at z = -7.</summary>
    private const string Ring = "False|0,0,-7& 0,0,0& 3.866,0,0& Connected& 0|7,0,0& 0,0,-3.866& 0,0,3.866& Connected& 0"
        + "|0,0,7& 3.866,0,0& -3.866,0,0& Connected& 0|-7,0,0& 0,0,3.866& 0,0,-3.866& Connected& 0|0,0,-7& -3.866,0,0& 0,0,0& Connected& 0";

    /// <summary>A profile that is flat at first and then rises to its full height.</summary>
    private const string Growing = "False|0,0,0& 0,0,0& 0.3,0,0& Connected& 0|1,1,0& -0.3,0,0& 0,0,0& Connected& 0";

    /// <summary>The template, its position, its rotation about the y axis in degrees, and the block's other attributes.</summary>
    private static readonly (string Id, Vector3 Place, float Turn, string Attributes)[] pieces =
    [
        ("Block", new(2, 0, -8), 180, "transform_0_scale=4,1,8; block_0_slope=1"),
        ("Rim", new(2.5f, 0.5f, -8), 180, "transform_0_scale=0.5,1,8; block_0_slope=1"),
        ("Rim", new(-2, 0.5f, -8), 180, "transform_0_scale=0.5,1,8; block_0_slope=1"),
        ("Tube", new(0, 0, 0), 0, ""),
        ("Rail", new(0, -1.95f, 8), 0, "rail_0_curveoffset=0.38,0"),
        ("Rail", new(0, -1.95f, 8), 0, "rail_0_curveoffset=-0.38,0"),

        ("BoxCurve", new(0, -2.5f, 16), 0,
            $"boxcurve_0_curve={Bend}; boxcurve_0_segments=15,1; boxcurve_0_size=4,0.5; boxcurve_0_offset=-2,0"),
        ("RimCurve", new(0, -2.5f, 16), 0,
            $"boxcurve_0_curve={Bend}; boxcurve_0_segments=15,1; boxcurve_0_size=0.5,1; boxcurve_0_offset=2,0.5"),
        ("RimCurve", new(0, -2.5f, 16), 0,
            $"boxcurve_0_curve={Bend}; boxcurve_0_segments=15,1; boxcurve_0_size=0.5,1; boxcurve_0_offset=-2.5,0.5"),

        // Gutters that grow out of the floor lead the marble back to the middle.
        ("EasySlide", new(-7, -4, 23), 270, $"easyslide_0_profilecurve={Gutter}; "
            + $"easyslide_0_enablefalloff=True; easyslide_0_profilefalloffcurveaxis=Y; easyslide_0_profilefalloffcurve={Growing}"),
        ("SlideBlock", new(-17, -6, 23), 90, ""),
        ("FreeSlide", new(-23, -8, 29), 0,
            $"freeslide_0_profilecurve={Gutter}; freeslide_0_curveinnersize=-1,1; "
            + $"freeslide_0_profilefalloffcurveaxis=Y; freeslide_0_profilefalloffcurve={Growing}"),
        ("StraightSlide", new(-25, -10, 39), 270, ""),

        // The end: a round floor with obstacles, inside a wall that is open at the entrance.
        ("Disc", new(-23, -12.01f, 52), 0, "circularblock_0_size=7,0.5,7; circularblock_0_segments=72"),
        ("RimCurve", new(-23, -12, 52), 0,
            $"boxcurve_0_curve={Ring}; boxcurve_0_segments=60,1; boxcurve_0_size=0.5,1.5; boxcurve_0_offset=-0.5,1; "
            + "boxcurve_0_curverange=0.08,0.92"),
        ("Curve", new(-25, -12, 58.5f), 0, "transform_0_scale=4,1,1; curveblock_0_radius=1.5"),
        ("Cone", new(-20, -10.8f, 52), 0, "coneblock_0_size=2,1.2,2; coneblock_0_smooth=True"),
        ("Cone", new(-28, -11, 51), 0, "coneblock_0_size=2,1,2; coneblock_0_segments=4; coneblock_0_angleoffset=45"),
        ("Quad", new(-26, -12, 48), 0, "transform_0_scale=1.5,1,1.5"),
        ("Decal", new(-21.5f, -12, 48), 0, "transform_0_scale=1.5,1,1.5"),
        ("RailBlock", new(-32, -10, 52), 0, "railblock_0_curvesize=2,6"),
        ("Cloth", new(-24, -8, 60), 0, "cloth_0_size=2,3"),
    ];

    /// <summary>The same pieces in other shapes, beside the first part of the run.</summary>
    private static readonly (string Id, Vector3 Place, float Turn, string Attributes)[] shapes =
    [
        ("Tube", new(-8, 0, -12), 0,
            $"tube_0_curve={Bend}; tube_0_segments=24; tube_0_radius=0.8; tube_0_bands=7; tube_0_bandradius=0.12; tube_0_bandsegments=12"),
        ("Rail", new(-7, 0, 2), 0, $"rail_0_curve={Bend}; rail_0_radius=0.15"),
        ("Rail", new(-4.5f, 0, 3), 0, $"rail_0_curve={Bend}; rail_0_radius=0.4"),
        ("RailBlock", new(-21, 0, -13), 0, "railblock_0_curvesize=5,5; railblock_0_innerradius=0.5; railblock_0_slope=2"),
        ("SlideBlock", new(-20, 0, 0), 0,
            "slideblock_0_radius=2; slideblock_0_width=3; slideblock_0_anglelength=180; slideblock_0_slope=2; slideblock_0_segments=24,8"),
        ("StraightSlide", new(-20, 0, 9), 0,
            "straightslideblock_0_size=3,1,6; straightslideblock_0_slope=3; straightslideblock_0_segments=12,12"),
        ("EasySlide", new(-24, 0, 10), 0, "easyslide_0_segments=16,16"),
        ("FreeSlide", new(-30, 0, 0), 0, "freeslide_0_segments=16,16"),
        ("Disc", new(-12, 0, -1), 0, "circularblock_0_size=3,1,3; circularblock_0_angle=120"),
        ("Curve", new(-28, 0, -8), 0, "transform_0_scale=3,1,1; curveblock_0_radius=3; curveblock_0_angle=45; curveblock_0_segments=24"),
        ("Quad", new(-26.5f, -12, 54), 30, "transform_0_scale=2.5,1,0.8"),
        ("Decal", new(-20.5f, -12, 55), 45, "transform_0_scale=0.8,1,2.5"),
        ("Cloth", new(-13, 2, -6), 0, "cloth_0_size=4,1.5; cloth_0_segments=8,3"),
    ];

    /// <summary>The marble that runs down the track.</summary>
    public SceneObject Marble { get; private set; } = null!;

    public static void Build()
    {
        Light.MakeSun();
        Atmosphere.UseBackground(Palette.Blue.Background);
        // The camera's offset below puts it about 19 units from the marble, so the marble stays
        // clear of the fog while distant parts of the track fade.
        Atmosphere.FogStart = 39;
        Atmosphere.FogEnd = 69;
        new SceneObject("Track").AddComponent<TrackGallery>();
    }

    /// <summary>Blocks are loaded once the scene stands and everything in it is awake.</summary>
    protected override void Start()
    {
        foreach (var (id, place, turn, attributes) in pieces.Concat(shapes)) Place(id, place, turn, attributes);
        // Made apart from the tables because the cut needs a reference to this plate's mesh
        // filter, which an attribute text cannot hold.
        var plate = Place("Block", new Vector3(-35, -10, 60), 0, "transform_0_scale=4,1,4");
        // Place has already run the loading calls of the cut when the target is assigned.
        Place("MeshCut", new Vector3(-34.5f, -10, 58), 0, "").GetComponent<MeshCut>()!.Target = plate.GetComponent<MeshFilter>();
        // The property is null until this point, so whoever reads it must wait for Start to
        // finish.
        Marble = MakeMarble(new Vector3(0.2f, 0.5f, -7));

        // Position and aim given here are only starting values; the follower takes over with its
        // own offset. It needs the marble's transform, hence the order.
        var follow = SceneParts.Camera(Vector3.Zero, Vector3.Forward).SceneObject.AddComponent<Follow>();
        follow.Following = Marble.Transform;
        follow.Offset = new Vector3(9, 14, -9);
        follow.SmoothFollow = false;
        LevelStage.Build();
    }

    /// <summary>
    /// Creates a block from its template and brings it to its final state in a fixed order:
    /// attributes, then position, then the loaded callbacks. The callbacks come last so that they
    /// find both the values and the place settled.
    /// </summary>
    private static SceneObject Place(string id, Vector3 place, float turn, string attributes)
    {
        // Matches both Rim and RimCurve, but not Rail or RailBlock. These two ids have no template
        // of their own: they are a block and a box curve with light material in both slots, which
        // is why their attributes use the names of those templates.
        var isRim = id.StartsWith("Rim", StringComparison.Ordinal);
        var block = TemplateRegistry.Create(id switch { "Rim" => "Static/Block", "RimCurve" => "Static/BoxCurve", _ => $"Static/{id}" });
        if (isRim) block.GetComponent<MeshRenderer>()!.SharedMaterials = [TemplateMaterials.Light, TemplateMaterials.Light];

        // Pairs are parted by a semicolon with a space, so commas, bars and ampersands inside a
        // curve do no harm. The first example in the table gives two entries, transform_0_scale
        // with 4,1,8 and block_0_slope with 1. An empty text gives an empty dictionary because
        // empty entries are dropped; a pair without an equals sign or a name that occurs twice
        // throws.
        var values = attributes.Split("; ", StringSplitOptions.RemoveEmptyEntries).Select(pair => pair.Split('='))
            .ToDictionary(pair => pair[0], pair => pair[1]);
        // Each fragment is handed the full set of values, whose names begin with the fragment they
        // are meant for.
        foreach (var fragment in block.GetComponents<BlockFragment>()) fragment.Load(values);
        // Sets position and rotation but leaves the scale alone, which may have come from the
        // attributes.
        block.Transform.SetPositionAndRotation(place, Quaternion.Euler(0, turn, 0));
        foreach (var part in block.GetComponents<IBlockLoaded>()) part.OnLoaded();
        return block;
    }

    /// <summary>
    /// Makes a marble with physics but no controller, so that slopes and forces alone move it.
    /// </summary>
    private static SceneObject MakeMarble(Vector3 place)
    {
        var marble = SceneParts.Marble(place, MarbleLook.Glass, Color.Rgb(0xFF3333)).SceneObject;
        var collider = marble.AddComponent<SphereCollider>();
        collider.Radius = 1;
        collider.Surface = Surface.Marble();
        var body = marble.AddComponent<Rigidbody>();
        body.Mass = 1;
        body.Drag = 0.6f;
        // A ball that rolls without slipping moves at its spin times its radius, so this cap also
        // limits how fast it can roll before it has to slide.
        body.MaxAngularVelocity = 50;
        // With a mass of 1 this force is a downward acceleration of 50; a different mass would
        // change how strongly the marble is pressed onto the track.
        marble.AddComponent<ConstantForce>().Force = new Vector3(0, -50, 0);
        return marble;
    }
}
