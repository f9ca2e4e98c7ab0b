using Rollendra.Engine.Graphics;
using Rollendra.Engine.Ui;
using SkiaSharp;

namespace Rollendra.Game.Editor;

/// <summary>Takes a level's picture for cards and results, from a camera that looks at its start.</summary>
public sealed class LevelPreviewSnapshot : CameraSnapshot<Action<Texture2D>>
{
    /// <summary>The size that is drawn, and that of the picture which is made of it.</summary>
    public int width = 1920, height = 1080;
    public int resultWidth = 960, resultHeight = 540;

    private Follow follow = null!;
    private RenderTexture targetTexture = null!;

    protected override void Awake()
    {
        follow = GetComponent<Follow>()!;
        follow.SmoothFollow = false;
        Camera.Enabled = false;
        targetTexture = new RenderTexture(width, height);
    }

    protected override void OnDestroy() => DestroyNow(targetTexture);

    /// <summary>The picture comes at the end of the frame.</summary>
    /// <param name="place">The middle of the picture; that of the start if none is given.</param>
    public void TakeSnapshot(Action<Texture2D> callback, Vector3? place = null)
    {
        var target = new SceneObject("Follow me");
        target.Transform.Position = place ?? SceneManager.FindAllByTag(Tags.StartCheckpoint).ToArray().GetCompositeColliderBounds().center;
        follow.Following = target.Transform;
        After(Wait.EndOfFrame, () => Render(callback, TextureFormat.RGB24, useMipMaps: true));
    }

    protected override void OnPreSnapshot(RenderJob job) => Camera.TargetTexture = targetTexture;

    protected override void OnPostSnapshot(RenderJob job, Texture2D texture)
    {
        follow.Following = null;
        job.Payload(Resize(texture, resultWidth, resultHeight));
    }

    public static Texture2D Resize(Texture2D source, int newWidth, int newHeight)
    {
        using var image = SKImage.FromEncodedData(source.ToPng());
        return PaintedTexture.Make(newWidth, newHeight, canvas =>
            canvas.DrawImage(image, new SKRect(0, 0, newWidth, newHeight), new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear)));
    }
}
