using Rollendra.Engine.Graphics;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>Renders a live picture of a player's ball, using a copy of the ball's skin far below the level.</summary>
public sealed class ArenaPreview : Component
{
    private const int TextureSize = 256;

    /// <summary>Resolution for match cards, as a fraction of the window's height. Sufficient at the largest interface scale.</summary>
    private const float SmallPictureSize = 2 / 9f;
    private const float DepthBelowLevel = 1000;
    private const float Spacing = 100;
    private const float FramedRadius = 0.6f;
    private const float FieldOfView = 20;

    /// <summary>The direction in which the arena's camera looks, too.</summary>
    private static readonly Quaternion viewRotation = Quaternion.Euler(47.725f, -45, 0);

    private GameEntity? player;
    private Skin mirror = null!;
    private Camera cam = null!;

    /// <summary>Creates a copy of the player's ball, and a camera that renders it. Returns the camera's target texture.</summary>
    public RenderTexture Link(GameEntity entity)
    {
        player = entity;
        mirror = Context.Instance.SkinManager.MakeLikeness(entity);
        mirror.Transform.Position = new Vector3(Spacing * (int)entity.Owner.Slot, -DepthBelowLevel, 0);
        mirror.MoveToLayer(Layers.SkinRender);

        cam = new SceneObject("Preview Camera", Transform).AddComponent<Camera>();

        // AfterUpdate renders the picture by hand, once the copy has its new pose.
        cam.Enabled = false;
        cam.LowestQuality = true;
        cam.TargetTexture = new RenderTexture(TextureSize, TextureSize);
        cam.CullingMask = Layers.Mask(Layers.SkinRender);
        cam.BackgroundColor = Color.Clear;
        cam.FieldOfView = FieldOfView;
        cam.Transform.Rotation = viewRotation;
        cam.FillCameraView(mirror.Transform.Position, FramedRadius);
        return cam.TargetTexture;
    }

    /// <summary>Switches to the low resolution of a match card. Returns the part of the texture that is used for it.</summary>
    public Sprite SwitchToSmallSprite()
    {
        var pixels = Math.Clamp(MathF.Ceiling(Screen.Height * SmallPictureSize), 1, TextureSize);
        cam.Viewport = new Rect(0, 0, pixels / TextureSize, pixels / TextureSize);
        return new Sprite(cam.TargetTexture!, new Rect(0, 0, pixels, pixels));
    }

    /// <summary>Switches to the full resolution of the texture.</summary>
    public Sprite SwitchToFullSprite()
    {
        cam.Viewport = new Rect(0, 0, 1, 1);
        return new Sprite(cam.TargetTexture!);
    }

    protected override void AfterUpdate()
    {
        if (player == null) return;

        // Copy the rotation of the skin, not of the ball: some skins stay upright while the ball rolls.
        mirror.Mirror(player!.Skin!);
        mirror.Transform.LocalScale = player.Transform.LocalScale;
        cam.Render();
    }

    protected override void OnDestroy()
    {
        if (cam is not null) DestroyLater(cam.TargetTexture);
    }
}
