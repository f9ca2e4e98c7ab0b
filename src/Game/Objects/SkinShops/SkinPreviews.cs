using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Data;
using Rollendra.Game.Race;
using Rollendra.Game.Templates;

namespace Rollendra.Game.Objects;

/// <summary>
/// Renders the live previews in the skin shop. For each card, a ball with its own camera rolls on a floor far away from the level.
/// </summary>
public sealed class SkinPreviews : Component
{
    private const float Gap = 25;
    private const float Speed = 5;
    private const float FloorSize = 10_000;

    /// <summary>The balls are moved back to the start after this distance, long before they reach the end of the floor.</summary>
    private const float Lap = 2000;

    private static readonly Vector3 FloorPosition = new(1000, 100, 1000);

    /// <summary>Offset from a ball to its camera.</summary>
    private static readonly Vector3 CameraOffset = new(10, 10, 10);

    private readonly List<(Rigidbody Ball, Skin Skin, Camera Camera)> previews = [];
    private Player owner = null!;

    /// <summary>Total number of previews rendered so far. Determines whose turn is next.</summary>
    private int drawn;

    /// <summary>At lower quality, the cards take turns, and only some are rendered in each frame.</summary>
    private static int CardsPerFrame => Quality.Level switch { QualityLevel.Low => 2, QualityLevel.Medium => 4, _ => int.MaxValue };

    /// <summary>Creates a disabled component. Enable it after all skins have been added.</summary>
    /// <param name="owner">The player whose colour the skins have.</param>
    public static SkinPreviews Create(Player owner)
    {
        var previews = new SceneObject("Skin Preview").AddComponent<SkinPreviews>();
        previews.Transform.Position = FloorPosition;
        previews.owner = owner;
        previews.Enabled = false;

        var paint = new Material { Color = FloorColor() };
        paint.SetFloat("_Glossiness", 0);
        var floor = new Toy("Floor").Add(paint, MeshShapes.Cube).CreateMoving(previews.Transform);
        floor.LocalScale = new Vector3(FloorSize, 1, FloorSize);
        floor.SceneObject.Layer = Layers.SkinRender;
        floor.SceneObject.AddComponent<BoxCollider>();

        // The floor doesn't move, but this keeps it out of the level's static geometry, which would have to be rebuilt.
        floor.GetComponent<MeshRenderer>()!.KeepsMoving = true;
        return previews;
    }

    /// <summary>Returns a muted shade of the next level's colour in the built-in campaign.</summary>
    private static Color FloorColor()
    {
        var campaign = Context.Instance.LevelManager.Campaings.FirstOrDefault(campaign => campaign.Original);
        var nextLevel = campaign is null ? null : Context.Instance.GameProgressManager.For(campaign).ContinueLevel?.Level;
        var level = nextLevel ?? campaign?.ChapterLevels.LastOrDefault()?.Level;
        return (level?.UiColor ?? Color.White).TransformHSV(0, 0.5f, 0.75f).WithAlpha(1);
    }

    /// <summary>Adds a preview of a skin, even if it is locked, and returns the texture to which it is rendered.</summary>
    public RenderTexture setupLool(string skinName, Vector2 size)
    {
        var ball = MakeBall();
        var skin = Context.Instance.SkinManager.SetSkinUnchecked(ball, skinName);
        skin.Transform.SetParent(Transform);
        ball.Revive();
        skin.MoveToLayer(Layers.SkinRender);

        // Move the new camera to its ball at once. Until it renders for the first time, its light would otherwise shine on the first ball.
        var camera = MakeCamera(size);
        camera.Transform.LocalPosition = ball.Transform.LocalPosition;
        previews.Add((ball.GetComponent<Rigidbody>()!, skin, camera));
        return camera.TargetTexture!;
    }

    /// <summary>Creates a camera with a light of its own. It renders only the skins and the floor under them.</summary>
    private Camera MakeCamera(Vector2 pictureSize)
    {
        var camera = new SceneObject("Cam cam", Transform).AddComponent<Camera>();

        // Disabled cameras don't render by themselves: AfterUpdate calls Render().
        camera.Enabled = false;

        // Saves time, but also disables antialiasing. Cards usually show the texture at a smaller size, which smooths its edges.
        camera.LowestQuality = Quality.Level != QualityLevel.High;
        camera.Orthographic = true;
        camera.SunShadows = false;
        camera.BackgroundColor = Color.Clear;
        camera.CullingMask = 1u << Layers.SkinRender;
        camera.TargetTexture = new RenderTexture((int)pictureSize.x, (int)pictureSize.y);

        // Without their own light, the skins would be invisible in a dark level.
        var light = new SceneObject("Light", camera.Transform).AddComponent<Light>();
        light.Transform.LocalPosition = new Vector3(0, 2, -2);
        light.Intensity = 2;
        light.CullingMask = camera.CullingMask;
        return camera;
    }

    /// <summary>Creates a ball that ignores the restart key. It has no tag, so that computer players don't aim at it.</summary>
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
            if (ball.Position.x > FloorPosition.x + Lap) ball.Position -= Vector3.Right * Lap;
        }
    }

    /// <summary>Renders the previews whose turn it is.</summary>
    protected override void AfterUpdate()
    {
        // Rendering a skin for the first time may be slow, because of its shader. So start with one skin per frame.
        var haveAllBeenDrawn = drawn >= previews.Count;
        var count = haveAllBeenDrawn ? Math.Min(CardsPerFrame, previews.Count) : 1;
        for (var i = 0; i < count; i++)
        {
            var (_, skin, camera) = previews[drawn % previews.Count];
            drawn++;
            camera.Transform.Position = skin.Transform.Position + CameraOffset;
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
