using Rollendra.Engine.Graphics;
using Rollendra.Engine.Ui;
using Rollendra.Game.Race;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Shell;

/// <summary>The background of pages: a blurred, dark picture of the scene, which itself isn't drawn while a page is open.</summary>
public sealed class FrozenPicture : Component, IView
{
    /// <summary>The blur would hide the details of a larger picture, and it takes longer than drawing the scene.</summary>
    private const int Downsample = 4;

    private Image image = null!;
    private Vector2 capturedSize;

    void IView.Build()
    {
        image = this.Fill().SceneObject.AddComponent<Image>();
        SceneObject.AddComponent<WorldCover>();
        Show(null);
    }

    /// <summary>Takes the picture late in the frame, when the cameras are in place, and again when the window's size changes.</summary>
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

    /// <summary>The part of a camera that takes blurred, dark pictures.</summary>
    private static EffectSnapshot GetOrAddSnapshot(Camera camera)
    {
        if (camera.GetComponent<EffectSnapshot>() is { } existing) return existing;

        // The filters are disabled, because they change only the snapshot, not what the camera shows.
        var blur = camera.SceneObject.AddComponent<BlurFilter>();
        blur.Enabled = false;
        blur.Radius = 1.8f;

        // Dark enough for the palest text, yet still in the level's colours.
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

    /// <summary>If the picture is null, shows a plain colour.</summary>
    private void Show(Texture2D? picture)
    {
        DestroyNow(image.Texture);
        image.Texture = picture;
        image.Color = picture is null ? Style.Ink1 : Color.White;
    }
}
