using Rollendra.Engine.Graphics;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>The live picture of a player's ball. Its camera films a copy of the ball's skin, which is kept far below the level.</summary>
public sealed class ArenaPreview : Component
{
    private const int Size = 256;

    /// <summary>The picture's size as a fraction of the window's height: enough for a match card even in the largest interface.</summary>
    private const float CardPixels = 2 / 9f;
    private const float Depth = 1000;
    private const float Spacing = 100;
    private const float FramedRadius = 0.6f;
    private const float FieldOfView = 20;

    /// <summary>The same view direction as that of the arena's camera.</summary>
    private static readonly Quaternion look = Quaternion.Euler(47.725f, -45, 0);

    private GameEntity? player;
    private Skin mirror = null!;
    private Camera cam = null!;

    public RenderTexture Link(GameEntity entity)
    {
        player = entity;
        mirror = Context.Instance.SkinManager.MakeLikeness(entity);
        mirror.Transform.Position = new Vector3(Spacing * (int)entity.Owner.Slot, -Depth, 0);
        mirror.MoveToLayer(Layers.SkinRender);

        cam = new SceneObject("Preview Camera", Transform).AddComponent<Camera>();
        cam.Enabled = false;
        cam.Quick = true;
        cam.TargetTexture = new RenderTexture(Size, Size);
        cam.CullingMask = Layers.Mask(Layers.SkinRender);
        cam.BackgroundColor = Color.Clear;
        cam.FieldOfView = FieldOfView;
        cam.Transform.Rotation = look;
        cam.FillCameraView(mirror.Transform.Position, FramedRadius);
        return cam.TargetTexture;
    }

    /// <summary>Draws into only as much of the texture as a small card needs, and returns that part.</summary>
    public Sprite DrawSmall()
    {
        var side = Math.Clamp(MathF.Ceiling(Screen.Height * CardPixels), 1, Size);
        cam.Viewport = new Rect(0, 0, side / Size, side / Size);
        return new Sprite(cam.TargetTexture!, new Rect(0, 0, side, side));
    }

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
