/*
 * Sets up a small scene in code: a floor, a sun, a camera, a curve, one blade and one ball. Build
 * stores what the blades need in the fields of one component, and Start later passes it on to each
 * blade before it switches the blade's graph on.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Data;
using Rollendra.Game.Objects;
using static Rollendra.Tools.Galleries.SceneParts;

namespace Rollendra.Tools.Galleries;

/// <summary>Lets saw blades patrol a curve of the scene and hunt a ball, without a level.</summary>
public sealed class TestSawBlade : Component
{
    public List<SawBlade> sawBlades = [];
    public EditorBezierCurve curve = null!;
    public List<GameEntity> entities = [];
    public Camera camera = null!;

    public static void Build()
    {
        Atmosphere.UseBackground(Palette.Blue.Background);
        Atmosphere.Fog = false;
        Light.MakeSun();
        var floor = Box(new(-14, -1, -14), new(14, 0, 14), Palette.Blue.Floor).SceneObject;
        floor.Layer = Layers.Ground;
        floor.AddComponent<BoxCollider>();

        var test = new SceneObject("Saw Blade Test").AddComponent<TestSawBlade>();
        test.camera = Camera(new Vector3(14, 20, -14), Vector3.Zero);
        test.camera.BackgroundColor = Palette.Blue.Background;
        test.curve = new SceneObject("Curve").AddComponent<EditorBezierCurve>();
        // The points form an L: 8 units along z, then 8 along negative x. The ball waits at z = 4,
        // short of the curve's end at (-8, 0, 8).
        foreach (var corner in (Vector3[])[new(0, 0, 0), new(0, 0, 8), new(-8, 0, 8)]) test.curve.AddPointAt(corner);
        test.sawBlades.Add(TemplateRegistry.Create("Entities/SawBlade").GetComponent<SawBlade>()!);
        test.entities.Add(MakePrey());
    }

    private static GameEntity MakePrey()
    {
        var maker = new SceneObject("Prey").AddComponent<PreviewAllSkins>();
        // The component serves just for its CreatePlayer method, so it is disabled.
        maker.Enabled = false;
        var ball = maker.CreatePlayer(Player.Defaults[0], TeamType.Team1, SkinManager.Default);
        ball.Transform.Position = new Vector3(-8, 0.5f, 4);
        return ball;
    }

    protected override void Start()
    {
        foreach (var blade in sawBlades)
        {
            blade.Path = curve.ToBezierCurve();
            // The graph finds its inputs by these names, so they are set before it is enabled.
            blade.graph.Blackboard.Set("entities", entities);
            blade.graph.Blackboard.Set<Camera?>("camera", camera);
            blade.graph.Enabled = true;
        }
    }
}
