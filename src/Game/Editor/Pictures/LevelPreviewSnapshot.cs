using Rollendra.Engine.Graphics;
using Rollendra.Engine.Ui;
using Rollendra.Game.Race;
using SkiaSharp;

namespace Rollendra.Game.Editor;

/// <summary>Renders a level's thumbnail, which shows its start.</summary>
public sealed class LevelPreviewSnapshot : CameraSnapshot<Action<Texture2D>>
{
    /// <summary>Size at which the level is rendered. The image is then scaled down to the size of the thumbnail.</summary>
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

    /// <summary>Renders the thumbnail at the end of the frame and passes it to the callback. Doesn't save it.</summary>
    /// <param name="center">The point that the camera looks at. If null, uses the centre of the level's start.</param>
    /// <param name="background">Only used in the editor. If null, uses the level's background colour.</param>
    public void TakeSnapshot(Action<Texture2D> callback, Vector3? center = null, Color? background = null)
    {
        // The Follow component positions the camera relative to another object, at the same angle as in a race. Create a temporary one.
        var target = new SceneObject("Follow me");
        target.Transform.Position = center ?? SceneManager.FindAllByTag(Tags.StartCheckpoint).ToArray().GetCompositeColliderBounds().center;
        follow.Following = target.Transform;
        After(Wait.EndOfFrame, () =>
        {
            callback(Take(background));
            DestroyNow(target);
        });
    }

    /// <summary>Renders the thumbnail. In the editor, temporarily shows the level as in a race.</summary>
    private Texture2D Take(Color? background)
    {
        Texture2D? picture = null;
        var restore = BuilderManager.Instance is { } builder ? ShowAsInPlay(builder, background) : null;
        Render(result => picture = result, TextureFormat.RGB24, useMipMaps: true);
        restore?.Invoke();
        return picture ?? throw new InvalidOperationException("The level's picture could not be taken.");
    }

    /// <summary>Shows the level as in a race, with fog and without the editor's drawings. Returns an action that undoes this.</summary>
    private Action ShowAsInPlay(BuilderManager builder, Color? background)
    {
        var cameras = CameraManager.Instance!;
        var usualBackground = cameras.Background;
        cameras.Background = background ?? usualBackground;
        Camera.BackgroundColor = builder.tools.Camera.Camera.BackgroundColor;
        Atmosphere.FogStart = FogStart;
        Atmosphere.FogEnd = FogEnd;
        Atmosphere.Fog = true;
        var showAsBefore = EditorBehaviour.ShowAsInPlay(builder.SceneObject, hideEditorGraphics: true);
        return () =>
        {
            showAsBefore();
            Atmosphere.Fog = false;
            cameras.Background = usualBackground;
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
