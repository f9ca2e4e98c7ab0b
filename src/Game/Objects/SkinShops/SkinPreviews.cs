using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Data;
using Rollendra.Game.Race;
using Rollendra.Game.Templates;

namespace Rollendra.Game.Objects;

/// <summary>
/// Draws the live pictures in the skin shop: on a floor far from the level, a ball rolls for each card, with a camera of its own.
/// </summary>
public sealed class SkinPreviews : Component
{
    private const float Gap = 25;
    private const float Speed = 5;
    private const float FloorSize = 10_000;

    /// <summary>After this distance the balls are put back to the start, long before they reach the end of the floor.</summary>
    private const float Lap = 2000;

    private static readonly Vector3 FloorPosition = new(1000, 100, 1000);

    /// <summary>From a ball to its camera.</summary>
    private static readonly Vector3 CameraOffset = new(10, 10, 10);

    private readonly List<(Rigidbody Ball, Skin Skin, Camera Camera)> previews = [];
    private Player owner = null!;

    /// <summary>How many cards have been drawn so far, counting each as often as it was drawn.</summary>
    private int drawn;

    /// <summary>At lower quality only some cards are drawn in each frame, in turn.</summary>
    private static int CardsPerFrame => Quality.Level switch { QualityLevel.Low => 2, QualityLevel.Medium => 4, _ => int.MaxValue };

    /// <summary>The result is disabled. Enable it once all skins have been added.</summary>
    /// <param name="owner">The skins take this player's colour.</param>
    public static SkinPreviews Create(Player owner)
    {
        var previews = new SceneObject("Skin Preview").AddComponent<SkinPreviews>();
        previews.Transform.Position = FloorPosition;
        previews.owner = owner;
        previews.Enabled = false;

        var paint = new Material { Color = FloorColor() };
        paint.SetFloat("_Glossiness", 0);
        var superInvisFloor = new Toy("Floor").Add(paint, MeshShapes.Cube).CreateMoving(previews.Transform);
        superInvisFloor.LocalScale = new Vector3(FloorSize, 1, FloorSize);
        superInvisFloor.SceneObject.Layer = Layers.SkinRender;
        superInvisFloor.SceneObject.AddComponent<BoxCollider>();
        superInvisFloor.GetComponent<MeshRenderer>()!.KeepsMoving = true;
        return previews;
    }

    /// <summary>A muted shade of the colour of the level that comes next in the built-in campaign.</summary>
    private static Color FloorColor()
    {
        var campaign = Context.Instance.LevelManager.Campaings.FirstOrDefault(campaign => campaign.Original);
        var nextLevel = campaign is null ? null : Context.Instance.GameProgressManager.For(campaign).ContinueLevel?.Level;
        var level = nextLevel ?? campaign?.ChapterLevels.LastOrDefault()?.Level;
        return (level?.UiColor ?? Color.White).TransformHSV(0, 0.5f, 0.75f).WithAlpha(1);
    }

    /// <summary>Adds a ball with this skin, even if the skin is locked, and returns the texture that shows it.</summary>
    public RenderTexture setupLool(string skinName, Vector2 size)
    {
        var ball = MakeBall();
        var skin = Context.Instance.SkinManager.SetSkinUnchecked(ball, skinName);
        skin.Transform.SetParent(Transform);
        ball.Revive();
        skin.MoveToLayer(Layers.SkinRender);

        // Otherwise the camera's light would shine on the first ball until this camera is used for the first time.
        var camera = MakeCamera(size);
        camera.Transform.LocalPosition = ball.Transform.LocalPosition;
        previews.Add((ball.GetComponent<Rigidbody>()!, skin, camera));
        return camera.TargetTexture!;
    }

    /// <summary>Makes a camera with a light that films nothing but the skins.</summary>
    private Camera MakeCamera(Vector2 pictureSize)
    {
        var camera = new SceneObject("Cam cam", Transform).AddComponent<Camera>();
        camera.Enabled = false;

        // LowestQuality also switches antialiasing off. Cards usually show the texture at a smaller size anyway, which smooths it as well.
        camera.LowestQuality = Quality.Level != QualityLevel.High;
        camera.Orthographic = true;
        camera.SunShadows = false;
        camera.BackgroundColor = Color.Clear;
        camera.CullingMask = 1u << Layers.SkinRender;
        camera.TargetTexture = new RenderTexture((int)pictureSize.x, (int)pictureSize.y);

        // Without a light of their own, the skins would be invisible in a dark level.
        var light = new SceneObject("Light", camera.Transform).AddComponent<Light>();
        light.Transform.LocalPosition = new Vector3(0, 2, -2);
        light.Intensity = 2;
        light.CullingMask = camera.CullingMask;
        return camera;
    }

    /// <summary>The ball has no tag, so that computer players don't aim at it, and it doesn't react to the restart key.</summary>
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

    /// <summary>Draws the cards whose turn it is.</summary>
    protected override void AfterUpdate()
    {
        // Drawing a skin for the first time may take long, because of its shader. One new skin per frame keeps the panel responsive.
        var areAllKnown = drawn >= previews.Count;
        var count = areAllKnown ? Math.Min(CardsPerFrame, previews.Count) : 1;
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
