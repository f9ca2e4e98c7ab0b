using Rollendra.Engine.Graphics;
using Rollendra.Engine.Ui;
using Rollendra.Game.Race;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Shell;

/// <summary>The background of menu pages: a blurred, dark snapshot of the scene. It is drawn instead of the scene.</summary>
public sealed class FrozenPicture : Component, IView
{
    /// <summary>Divides the snapshot's width and height. Blurring a large picture is slow, and removes its details anyway.</summary>
    private const int Downsample = 4;

    private Image image = null!;
    private Vector2 capturedSize;

    void IView.Build()
    {
        image = this.Fill().SceneObject.AddComponent<Image>();
        SceneObject.AddComponent<WorldCover>();
        Show(null);
    }

    /// <summary>Takes a snapshot when a page opens, and when the window's size changes. Runs after the cameras have moved.</summary>
    protected override void AfterUpdate()
    {
        var size = new Vector2(Screen.Width, Screen.Height);
        if (size == capturedSize) return;
        capturedSize = size;
        if (CameraManager.Instance?.Cameras is not [var firstCamera, ..]) return;
        GetOrAddSnapshot(firstCamera).Render(Show, TextureFormat.RGB24, useMipMaps: false);
    }

    protected override void OnDisable()
    {
        capturedSize = default;
        Show(null);
    }

    /// <summary>Returns the camera's component for taking blurred, dark snapshots.</summary>
    private static EffectSnapshot GetOrAddSnapshot(Camera camera)
    {
        if (camera.GetComponent<EffectSnapshot>() is { } existing) return existing;

        // The filters must not affect the camera's normal view. EffectSnapshot enables them only while it takes the snapshot.
        var blur = camera.SceneObject.AddComponent<BlurFilter>();
        blur.Enabled = false;
        blur.Radius = 1.8f;

        // Dark enough for grey text to be legible, while the colours of the level are still visible.
        var grade = camera.SceneObject.AddComponent<GradeFilter>();
        grade.Enabled = false;
        grade.Saturation = 1.9f;
        grade.Brightness = 0.3f;
        grade.Lift = Color.Lerp(Color.Black, Style.Ink0, 0.5f);

        var snapshot = camera.SceneObject.AddComponent<EffectSnapshot>();
        snapshot.Camera = camera;
        snapshot.downsample = Downsample;
        snapshot.effects = [blur, grade];
        return snapshot;
    }

    /// <summary>Shows the picture, or a plain colour if it is null.</summary>
    private void Show(Texture2D? picture)
    {
        DestroyNow(image.Texture);
        image.Texture = picture;
        image.Color = picture is null ? Style.Ink1 : Color.White;
    }
}
