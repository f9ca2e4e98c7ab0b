/*
 * Shows track templates spread over a grid, each with fixed attributes. Build creates the light,
 * the camera and an object carrying this component. Start then runs through the table and has
 * Place create each block and pass it its attributes as text.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Scenes;

/// <summary>Every piece of track in several shapes, one behind the other on the way of a marble.</summary>
public sealed class TrackGallery : Component
{
    /// <summary>
    /// The attributes are pairs of key and value, separated by a semicolon and a space. Place
    /// relies on exactly this form, with an equals sign in each pair and no key twice in an entry.
    /// </summary>
    private static readonly (string Id, string Attributes)[] pieces =
    [
        ("Block", "transform_0_position=0,0,0; transform_0_scale=4,1,4"),
        ("BlockAlt", "transform_0_position=6,0,0; transform_0_scale=4,1,4"),
        ("BoxCurve", "transform_0_position=12,0,0"),
        ("Disc", "transform_0_position=18,0,0"),
        ("Cone", "transform_0_position=22,0,0"),
        ("Curve", "transform_0_position=26,0,0; transform_0_scale=3,1,1"),
        ("EasySlide", "transform_0_position=0,0,10"),
        ("FreeSlide", "transform_0_position=5,0,10"),
        ("SlideBlock", "transform_0_position=12,0,18"),
        ("StraightSlide", "transform_0_position=15,0,14"),
        ("Rail", "transform_0_position=25,0,8"),
        ("RailBlock", "transform_0_position=27,0,8"),
        ("Tube", "transform_0_position=0,0,26"),
        ("Quad", "transform_0_position=4,0,26"),
        ("Decal", "transform_0_position=6,0,26"),
    ];

    public static void Build()
    {
        Light.MakeSun();
        var camera = new SceneObject("Camera") { Tag = Tags.MainCamera };
        camera.AddComponent<Camera>().FieldOfView = 35;
        // The camera stands at (30, 28, -8) and looks at (12, 0, 10), a point amid the pieces.
        // Move both together to keep the viewing angle.
        camera.Transform.Position = new Vector3(9, 14, -9) * 2f + new Vector3(12, 0, 10);
        camera.Transform.LookAt(new Vector3(12, 0, 10));
        new SceneObject("Track").AddComponent<TrackGallery>();
    }

    /// <summary>Blocks are loaded once the scene stands and everything in it is awake.</summary>
    protected override void Start()
    {
        foreach (var (id, attributes) in pieces) Place(id, attributes);
    }

    private static void Place(string id, string attributes)
    {
        var block = TemplateRegistry.Create($"Static/{id}");
        // For the first piece, this maps transform_0_position to 0,0,0 and transform_0_scale to
        // 4,1,4. A repeated key would throw.
        var values = attributes.Split("; ").Select(pair => pair.Split('=')).ToDictionary(pair => pair[0], pair => pair[1]);
        foreach (var fragment in block.GetComponents<BlockFragment>()) fragment.Load(values);
        // This needs a loop of its own, so that all fragments have their values before any part is
        // told that loading is over.
        foreach (var part in block.GetComponents<IBlockLoaded>()) part.OnLoaded();
    }
}
