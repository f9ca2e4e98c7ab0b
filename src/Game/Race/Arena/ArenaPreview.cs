using Rollendra.Engine.Graphics;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>The live picture of a player's ball. Its camera films a copy of the ball's skin, which is kept far below the level.</summary>
public sealed class ArenaPreview : Component
{
    private const int TextureSize = 256;

    /// <summary>As a fraction of the window's height. This is enough for a match card even in the largest interface.</summary>
    private const float SmallPictureSize = 2 / 9f;
    private const float DepthBelowLevel = 1000;
    private const float Spacing = 100;
    private const float FramedRadius = 0.6f;
    private const float FieldOfView = 20;

    /// <summary>The preview looks in the same direction as the arena's camera.</summary>
    private static readonly Quaternion viewRotation = Quaternion.Euler(47.725f, -45, 0);

    private GameEntity? player;
    private Skin mirror = null!;
    private Camera cam = null!;

    /// <summary>Begins to film a copy of the player's ball. Returns the texture that holds the picture.</summary>
    public RenderTexture Link(GameEntity entity)
    {
        player = entity;
        mirror = Context.Instance.SkinManager.MakeLikeness(entity);
        mirror.Transform.Position = new Vector3(Spacing * (int)entity.Owner.Slot, -DepthBelowLevel, 0);
        mirror.MoveToLayer(Layers.SkinRender);

        cam = new SceneObject("Preview Camera", Transform).AddComponent<Camera>();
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

    /// <summary>Draws into only as much of the texture as a small card needs from now on, and returns that part.</summary>
    public Sprite DrawSmall()
    {
        var pixels = Math.Clamp(MathF.Ceiling(Screen.Height * SmallPictureSize), 1, TextureSize);
        cam.Viewport = new Rect(0, 0, pixels / TextureSize, pixels / TextureSize);
        return new Sprite(cam.TargetTexture!, new Rect(0, 0, pixels, pixels));
    }

    /// <summary>Draws into the whole texture from now on, and returns it.</summary>
    public Sprite DrawLarge()
    {
        cam.Viewport = new Rect(0, 0, 1, 1);
        return new Sprite(cam.TargetTexture!);
    }

    protected override void AfterUpdate()
    {
        if (player == null) return;

        // Takes the rotation of the skin, not of the ball: some skins stay upright while their balls roll.
        mirror.Mirror(player!.Skin!);
        mirror.Transform.LocalScale = player.Transform.LocalScale;
        cam.Render();
    }

    protected override void OnDestroy()
    {
        if (cam is not null) DestroyLater(cam.TargetTexture);
    }
}
