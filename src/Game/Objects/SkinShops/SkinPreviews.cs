using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Data;
using Rollendra.Game.Race;
using Rollendra.Game.Templates;

namespace Rollendra.Game.Objects;

/// <summary>A floor far from the level on which one ball for each card of the skin shop rolls, each before a camera of its own.</summary>
public sealed class SkinPreviews : Component
{
    private const float Gap = 25;
    private const float Speed = 5;
    private const float FloorSize = 10_000;

    /// <summary>After so long a way the balls begin again, long before the floor ends.</summary>
    private const float Lap = 2000;

    private static readonly Vector3 Place = new(1000, 100, 1000);
    private static readonly Vector3 Eye = new(10, 10, 10);

    private readonly List<(Rigidbody Ball, Skin Skin, Camera Camera)> previews = [];
    private Player owner = null!;
    private int drawn;

    /// <summary>On weaker machines the cards take turns.</summary>
    private static int DrawnInFrame => Quality.Level switch { QualityLevel.Low => 2, QualityLevel.Medium => 4, _ => int.MaxValue };

    /// <summary>To be switched on once all skins are there.</summary>
    /// <param name="owner">The skins take this player's colour.</param>
    public static SkinPreviews Create(Player owner)
    {
        var made = new SceneObject("Skin Preview").AddComponent<SkinPreviews>();
        made.Transform.Position = Place;
        made.owner = owner;
        made.Enabled = false;

        var paint = new Material { Color = FloorColor() };
        paint.SetFloat("_Glossiness", 0);
        var superInvisFloor = new Toy("Floor").Add(paint, MeshShapes.Cube).Hang(made.Transform);
        superInvisFloor.LocalScale = new Vector3(FloorSize, 1, FloorSize);
        superInvisFloor.SceneObject.Layer = Layers.SkinRender;
        superInvisFloor.SceneObject.AddComponent<BoxCollider>();
        superInvisFloor.GetComponent<MeshRenderer>()!.Restless = true;
        return made;
    }

    /// <summary>A quiet shade of the level with which the player goes on in the game's own campaign.</summary>
    private static Color FloorColor()
    {
        var campaign = Context.Instance.LevelManager.Campaings.FirstOrDefault(campaign => campaign.Original);
        var coming = campaign is null ? null : Context.Instance.GameProgressManager.For(campaign).ContinueLevel?.Level;
        var level = coming ?? campaign?.ChapterLevels.LastOrDefault()?.Level;
        return (level?.UiColor ?? Color.White).TransformHSV(0, 0.5f, 0.75f).WithAlpha(1);
    }

    /// <summary>Also for skins that are locked.</summary>
    public RenderTexture setupLool(string skinName, Vector2 size)
    {
        var ball = MakeBall();
        var skin = Context.Instance.SkinManager.SetSkinUnchecked(ball, skinName);
        skin.Transform.SetParent(Transform);
        ball.Revive();
        skin.MoveToLayer(Layers.SkinRender);

        var camera = new SceneObject("Cam cam", Transform).AddComponent<Camera>();
        camera.Enabled = false;

        // At the usual size of the interface a card shrinks its picture anyway, which smooths it as well.
        camera.Quick = Quality.Level != QualityLevel.High;
        camera.Orthographic = true;
        camera.SunShadows = false;
        camera.BackgroundColor = Color.Clear;
        camera.CullingMask = 1u << Layers.SkinRender;
        camera.TargetTexture = new RenderTexture((int)size.x, (int)size.y);

        // Or its light would shine on the first ball until its own picture is taken.
        camera.Transform.LocalPosition = ball.Transform.LocalPosition;

        // In a dark level too the skins have to be seen.
        var light = new SceneObject("Light", camera.Transform).AddComponent<Light>();
        light.Transform.LocalPosition = new Vector3(0, 2, -2);
        light.Intensity = 2;
        light.CullingMask = camera.CullingMask;

        previews.Add((ball.GetComponent<Rigidbody>()!, skin, camera));
        return camera.TargetTexture;
    }

    /// <summary>It is nobody's opponent, and hears no key.</summary>
    private GameEntity MakeBall()
    {
        var ball = TemplateRegistry.Create(BallTemplates.Ball, Transform).GetComponent<GameEntity>()!;
        ball.Transform.LocalPosition = new Vector3(Gap * previews.Count, 0.5f + ball.GetComponent<Ball>()!.Radius, 0);
        ball.SceneObject.Tag = "";
        ball.Owner = owner;
        ball.GetComponent<RestartLastCheckpoint>()!.Enabled = false;
        return ball;
    }

    protected override void PhysicsStep()
    {
        foreach (var (ball, _, _) in previews)
        {
            ball.Velocity = Vector3.Right * Speed;
            if (ball.Position.x > Place.x + Lap) ball.Position -= Vector3.Right * Lap;
        }
    }

    protected override void AfterUpdate()
    {
        // A skin's first picture may have to wait for its shader, and the panel shall not wait for them all.
        var count = drawn < previews.Count ? 1 : Math.Min(DrawnInFrame, previews.Count);
        for (var i = 0; i < count; i++)
        {
            var (_, skin, camera) = previews[drawn++ % previews.Count];
            camera.Transform.Position = skin.Transform.Position + Eye;
            camera.Transform.LookAt(skin.Transform.Position);
            camera.FillCameraView(skin.Transform.Position, targetRadius: 0.7f);
            camera.Render();
        }
    }

    protected override void OnDestroy()
    {
        foreach (var (_, _, camera) in previews) DestroyLater(camera.TargetTexture);
    }
}
