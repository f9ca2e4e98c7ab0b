using Rollendra.Engine.Graphics;
using Rollendra.Engine.Ui;
using SkiaSharp;

namespace Rollendra.Game.Editor;

/// <summary>Takes a level's picture for cards and results, from a camera that looks at its start.</summary>
public sealed class LevelPreviewSnapshot : CameraSnapshot<Action<Texture2D>>
{
    /// <summary>The size in which the level is drawn. The picture is then scaled to the result's size.</summary>
    public int width = 1920, height = 1080;
    public int resultWidth = 960, resultHeight = 540;

    private const float FogStart = 20;
    private const float FogEnd = 50;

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

    /// <summary>Takes the picture at the end of the frame. The level is neither changed nor saved.</summary>
    /// <param name="center">The middle of the picture; if null, that of the level's start.</param>
    public void TakeSnapshot(Action<Texture2D> callback, Vector3? center = null)
    {
        var target = new SceneObject("Follow me");
        target.Transform.Position = center ?? SceneManager.FindAllByTag(Tags.StartCheckpoint).ToArray().GetCompositeColliderBounds().center;
        follow.Following = target.Transform;
        After(Wait.EndOfFrame, () =>
        {
            callback(Take());
            DestroyNow(target);
        });
    }

    /// <summary>The editor's level is shown as it is played, for this one picture.</summary>
    private Texture2D Take()
    {
        Texture2D? picture = null;
        var restore = BuilderManager.Instance is { } builder ? ShowAsInPlay(builder) : null;
        Render(result => picture = result, TextureFormat.RGB24, useMipMaps: true);
        restore?.Invoke();
        return picture ?? throw new InvalidOperationException("The level's picture could not be taken.");
    }

    /// <summary>Shows the level as players see it, with fog and without the editor's lines. Returns an action that undoes this.</summary>
    private Action ShowAsInPlay(BuilderManager builder)
    {
        Camera.BackgroundColor = builder.tools.Camera.Camera.BackgroundColor;
        Atmosphere.FogStart = FogStart;
        Atmosphere.FogEnd = FogEnd;
        Atmosphere.Fog = true;
        var showAsBefore = EditorBehaviour.ShowAsInPlay(builder.SceneObject, hideEditorGraphics: true);
        return () =>
        {
            showAsBefore();
            Atmosphere.Fog = false;
        };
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
        var trilinear = new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear);
        return PaintedTexture.Make(newWidth, newHeight, canvas => canvas.DrawImage(image, SKRect.Create(newWidth, newHeight), trilinear));
    }
}
