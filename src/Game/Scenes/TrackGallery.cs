using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Procedural;

namespace Rollendra.Game.Scenes;

/// <summary>Every piece of track in several shapes, one behind the other on the way of a marble.</summary>
public static class TrackGallery
{
    private static readonly Material floor = new(name: "Floor") { Color = Color.Rgb(0xC8DDF0) };
    private static readonly Material floorAlt = new(name: "FloorAlt") { Color = Color.Rgb(0x98C0E2) };
    private static readonly Material medium = new(name: "Medium") { Color = Color.Rgb(0x2F639E) };
    private static readonly Material light = new(name: "Light") { Color = Color.Rgb(0xECF4FA) };
    private static readonly Material steel = new(name: "Steel") { Color = Color.Rgb(0xB9C2CC) };

    private static T Piece<T>(Vector3 at, Material[] materials, Action<T>? change = null) where T : ProceduralBase, new()
    {
        var made = new SceneObject(typeof(T).Name);
        made.AddComponent<MeshFilter>();
        made.AddComponent<MeshCollider>();
        made.AddComponent<MeshRenderer>().SharedMaterials = materials;
        made.Transform.LocalPosition = at;
        var piece = made.AddComponent<T>();
        change?.Invoke(piece);
        return piece;
    }

    public static void Build()
    {
        Light.MakeSun();
        var camera = new SceneObject("Camera") { Tag = Tags.MainCamera };
        camera.AddComponent<Camera>().FieldOfView = 35;
        camera.Transform.Position = new Vector3(9, 14, -9) * 1.6f;
        camera.Transform.LookAt(Vector3.Zero);
        string[] sides = ["Top", "Bottom", "Front", "Back", "Left", "Right"];

        Piece<ProceduralBlock>(new(-3, 0, 0), [floor, medium]).Transform.LocalScale = new Vector3(6, .5f, 8);
        Piece<ProceduralBlock>(new(-3.5f, .5f, 0), [light, light]).Transform.LocalScale = new Vector3(.5f, 1, 8);
        var path = new BezierCurve([new(default, default, new(0, 0, 3.865993f)), new(new(-7, 0, 7), new(3.865993f, 0, 0))]);
        void Bend(Vector2 size, Vector2 offset, Material m) => Piece<ProceduralBoxCurve>(default, [m, m], c =>
        {
            (c.Curve, c.Size, c.Offset, c.Segments) = (path, size, offset, new(15, 1));
            c.RenderSides = new Options(sides, sides, true, true);
        });
        Bend(new(6, .5f), new(-3, 0), floor);
        Bend(new(.5f, 1), new(-3.5f, .5f), light);
        Bend(new(.5f, 1), new(3, .5f), light);
        Piece<ProceduralEasySlide>(new(-7, 0, 7), [floor, light], s =>
        {
            s.Curve = new BezierCurve([new(default, default, new(-6.3f, 0, 0)), new(new(-14, -1.5f, 0), new(6.3f, 0, 0))]);
            s.ProfileCurve = new BezierCurve([new(new(1.5f, 1.2f, 0), default, new(0, -.66f, 0)), new(default, new(.83f, 0, 0), new(-.83f, 0, 0)), new(new(-1.5f, 1.2f, 0), new(0, -.66f, 0))]);
            (s.Segments, s.Thickness) = (new(24, 12), 0.5f);
        });
        Piece<ProceduralSlide>(new(6, 0, 4), [floor, light], s => (s.radius, s.width, s.angleLength, s.segments, s.height) = (4, 3, 90, new(16, 12), 2));
        Piece<ProceduralSlideStraight>(new(4, 0, -4), [floor, light], s => (s.size, s.segments, s.slopeProfile) = (new(6, 2, 3), new(12, 2), new BezierCurve([new(default, default, new(.5f, 0, 0)), new(new(1, 1, 0), new(-.5f, 0, 0))])));
        Piece<ProceduralRail>(new(-8, 0, -4), [steel], r => (r.innerRadius, r.curveSize) = (0.11f, new(4, 4)));
        Piece<ProceduralRail2>(new(-8, 0, -8), [steel, steel], r => (r.Radius, r.Curve) = (0.11f, new BezierCurve([new(default, default, new(0, 0, 3.6f)), new(new(4, -.3f, 7), new(0, 0, -3.6f))])));
        Piece<ProceduralCurve>(new(-6, 0, -4), [floor, light], c => (c.radius, c.segments) = (2, 8));
        Piece<ProceduralCircularBlock>(new(8, 0, 10), [floor, light]);
        Piece<ProceduralCircularBlock>(new(12, 0, 6), [floor, light, medium], c => c.angle = 270);
        Piece<ProcedularConeBlock>(new(1, 1, -4), [light]);
        Piece<ProcedularConeBlock>(new(1, 1, -7), [light], c => (c.segments, c.angleOffset) = (4, 45));
        Piece<ProceduralFreeSlide>(new(10, 0, -6), [floor, light], c => c.profileFalloffCurveAxis = new Options(["X", "Y", "Z"], [], true, true));
    }
}
