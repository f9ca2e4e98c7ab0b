using Rollendra.Engine.Graphics;
using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>Shows an image from the folder of a level, block or campaign, and lets the user choose another one.</summary>
public sealed class TexturePicker : Button, IView, IUiBinding<string?>
{
    private const float Height = 200;

    /// <summary>Path of the folder that belongs to the level, block or campaign. Set this before <see cref="Value"/>.</summary>
    public string? FileScope;

    private Image image = null!;
    private Label hint = null!;
    private OldButton clear = null!;
    private string? value;

    /// <summary>Not raised when code sets the value.</summary>
    public event Action<string?>? OnValueChanged;

    /// <summary>
    /// Path of the image, relative to <see cref="FileScope"/>. If there is no image at a new path, the old path and image are kept. The
    /// clear button appears anyway, so that the user can remove the broken path.
    /// </summary>
    public string? Value
    {
        get => value;
        set
        {
            if (value is null) Show(null, null);
            else TryShow(FileScope is null ? null : Path.Combine(FileScope, value), interactive: false).Forget();
            clear.SceneObject.Active = value is not null;
        }
    }

    /// <summary>Loads an image. Returns (null, null) if it can't be read or isn't in the folder <see cref="FileScope"/>.</summary>
    /// <param name="interactive">If set, asks whether to copy a file from outside into the folder. Otherwise, runs synchronously.</param>
    public async Task<(Texture2D? Texture, string? Path)> GetTextureAtPath(string? filePath, bool interactive)
    {
        var localPath = await BuilderUtils.EnsureLocalPath(filePath, FileScope, interactive);
        if (localPath is null) return (null, null);

        var file = Path.Combine(FileScope!, localPath);
        var texture = File.Exists(file) ? Texture2D.FromImage(File.ReadAllBytes(file)) : null;
        return texture is null ? (null, null) : (texture, localPath);
    }

    void IView.Build()
    {
        var theme = UiTheme.Current;
        this.WithBackground(theme.Field, theme.FieldRadius).Sized(height: Height, flexibleWidth: 1).Holds(
            hint = Icon(GoogleIcons.add_a_photo, Height / 3, theme.Disabled).Fill(),
            image = Picture().Fill(Space.Tiny, Space.Tiny, Space.Tiny, Space.Tiny),
            clear = EditorButton(GoogleIcons.clear).At(Corner.TopRight, Space.Tiny, Space.Tiny, 56, 48)
                .WithTooltip("No picture").WhenClicked(Clear));
        GetComponent<Shape>()!.Stroked(theme.Line, theme.Stroke);
        image.Fit = ImageFit.Inside;
        FocusRing.Attach(this, theme.FieldRadius);
        this.WithSound().WithTooltip("Choose a picture file").WhenClicked(Browse).Show(null, null);
    }

    protected override void OnDestroy() => FreeTexture();

    /// <summary>Called when the user has chosen a file. Copies it into the folder if necessary.</summary>
    internal async Task Pick(string file)
    {
        // Check the file before copying it.
        if (!DialogUiManager.CheckError("Cannot use picture", () => CheckPicture(file))) return;
        if (await TryShow(file, interactive: true)) OnValueChanged?.Invoke(value);
    }

    private async Task Browse()
    {
        FileKind[] kinds = [new("Image Files", "png;jpg;jpeg"), new("All Files", "*")];
        var file = await Desktop.AskForFile("Open Image", FileScope, kinds);
        if (file is not null && IsAlive) await Pick(file);
    }

    private async Task<bool> TryShow(string? file, bool interactive)
    {
        var (texture, path) = await GetTextureAtPath(file, interactive);
        if (texture is null || !IsAlive) return false;

        Show(texture, path);
        return true;
    }

    /// <summary>Throws an exception if the game can't read the image.</summary>
    private static void CheckPicture(string file)
    {
        var bytes = File.ReadAllBytes(file);
        var texture = Texture2D.FromImage(bytes);
        if (texture is null) throw new InvalidDataException($"[{Path.GetFileName(file)}] {Texture2D.FaultOf(bytes)}");
        DestroyNow(texture);
    }

    private void Clear()
    {
        Value = null;
        OnValueChanged?.Invoke(null);
    }

    /// <summary>Shows another image, or none, and frees the old one.</summary>
    private void Show(Texture2D? texture, string? path)
    {
        FreeTexture();
        value = path;
        image.Texture = texture;
        image.SceneObject.Active = texture is not null;
        clear.SceneObject.Active = texture is not null;
        hint.SceneObject.Active = texture is null;
    }

    private void FreeTexture()
    {
        if (image.Texture is { } texture) DestroyNow(texture);
    }
}
