using Rollendra.Engine.Audio;
using Rollendra.Game.Blocks;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>
/// Lets the author choose a file of a level, block or campaign. A file from elsewhere is copied into its folder. The value is the path
/// within that folder.
/// </summary>
public sealed class ResourcePicker : Component, IView, IUiBinding<string?>
{
    /// <summary>Is appended to the name of a file that is copied, after the file's own extension.</summary>
    public string? ShadowExtension;

    private EditorFilePicker fp = null!;
    private bool takesSounds;

    /// <summary>Not raised when code sets the value.</summary>
    public event Action<string?>? OnValueChanged;

    /// <summary>Set this before the value.</summary>
    public ResourceManager ResourceManager
    {
        set => fp.DefaultPath = value.Path;
    }

    /// <summary>The one extension that is offered.</summary>
    public string Filter
    {
        set => fp.Filter = value;
    }

    /// <summary>A path that leads out of the folder is treated as null.</summary>
    public string? Value
    {
        get;
        set
        {
            var file = string.IsNullOrEmpty(value) || value.Contains('\0') ? null : Path.Combine(fp.DefaultPath ?? "", value);

            // Without a question to the user, the task is already completed, so this doesn't block.
            field = BuilderUtils.EnsureLocalPath(file, fp.DefaultPath, interactive: false).Result;
            fp.Value = field is null ? null : file;
        }
    }

    /// <summary>Makes a picker that refuses files that the game can't play.</summary>
    public static ResourcePicker ForSounds() => View<ResourcePicker>().With(picker => picker.takesSounds = true);

    void IView.Build()
    {
        this.AsColumn(gap: 0, fp = View<EditorFilePicker>());
        fp.OnValueChanged += file => Pick(file).Forget();
    }

    /// <summary>Takes over a file that the author has chosen. If it lies elsewhere, it is copied into the folder first.</summary>
    private async Task Pick(string? file)
    {
        // Shows the old file until the new one has been accepted and copied.
        Value = Value;
        if (takesSounds && File.Exists(file))
        {
            var isSound = await CheckSound(file);
            if (!isSound || !IsAlive) return;
        }

        var localPath = await BuilderUtils.EnsureLocalPath(file, fp.DefaultPath, interactive: true, ShadowExtension);
        var isRefused = file is not null && localPath is null;
        if (isRefused || !IsAlive) return;

        Value = localPath;
        OnValueChanged?.Invoke(localPath);
    }

    /// <summary>
    /// Returns whether the game can play the file; if not, a dialog says why. Reads it on another thread, because it may be huge.
    /// </summary>
    private static async Task<bool> CheckSound(string file)
    {
        var name = Path.GetFileName(file);
        try
        {
            await Background.Run(() =>
            {
                var target = File.ResolveLinkTarget(file, returnFinalTarget: true)?.FullName ?? file;
                return AudioFiles.Open(name, PlainFile.Read(target));
            });
            return true;
        }
        catch (Exception fault)
        {
            var error = new InvalidDataException($"[{name}] can't be played. {fault.Message}");
            DialogUiManager.CheckError("Cannot use sound", () => throw error);
            return false;
        }
    }
}
