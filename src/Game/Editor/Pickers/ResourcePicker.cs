using Rollendra.Engine.Audio;
using Rollendra.Game.Blocks;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>Lets the user choose a file in the folder of a level, block or campaign. Files from other places are copied there.</summary>
public sealed class ResourcePicker : Component, IView, IUiBinding<string?>
{
    /// <summary>Extra extension that is appended to the names of copied files, such as ".bytes" in "horn.ogg.bytes".</summary>
    public string? ShadowExtension;

    /// <summary>The control that shows the file's path, with buttons to browse for a file and to clear the path.</summary>
    private EditorFilePicker fp = null!;
    private bool takesSounds;

    /// <summary>Not raised when code sets the value.</summary>
    public event Action<string?>? OnValueChanged;

    /// <summary>The level, block or campaign in whose folder the file has to be. Set this before <see cref="Value"/>.</summary>
    public ResourceManager ResourceManager
    {
        set => fp.DefaultPath = value.Path;
    }

    /// <summary>The file extension that the user can choose.</summary>
    public string Filter
    {
        set => fp.Filter = value;
    }

    /// <summary>Path relative to the folder. Setting a path outside the folder has the same effect as null.</summary>
    public string? Value
    {
        get;
        set
        {
            var file = string.IsNullOrEmpty(value) || value.Contains('\0') ? null : Path.Combine(fp.DefaultPath ?? "", value);

            // This doesn't block: the task is already completed, because the user isn't asked anything.
            field = BuilderUtils.EnsureLocalPath(file, fp.DefaultPath, interactive: false).Result;
            fp.Value = field is null ? null : file;
        }
    }

    /// <summary>Creates a picker for sound files. It refuses files that the game can't play.</summary>
    public static ResourcePicker ForSounds() => View<ResourcePicker>().With(picker => picker.takesSounds = true);

    void IView.Build()
    {
        this.AsColumn(gap: 0, fp = View<EditorFilePicker>());
        fp.OnValueChanged += file => Pick(file).Forget();
    }

    /// <summary>Called when the user has chosen a file. Copies it into the folder if necessary.</summary>
    private async Task Pick(string? file)
    {
        // The control already shows the new path. Let it show the old one again until the new file has been checked and copied.
        Value = Value;
        if (takesSounds && File.Exists(file))
        {
            var isPlayable = await CheckSound(file);
            if (!isPlayable || !IsAlive) return;
        }

        var localPath = await BuilderUtils.EnsureLocalPath(file, fp.DefaultPath, interactive: true, ShadowExtension);
        var isRefused = file is not null && localPath is null;
        if (isRefused || !IsAlive) return;

        Value = localPath;
        OnValueChanged?.Invoke(localPath);
    }

    /// <summary>Returns whether the game can play a file, which is read on a background thread. If not, a dialog shows why.</summary>
    private static async Task<bool> CheckSound(string file)
    {
        var name = Path.GetFileName(file);
        try
        {
            await Background.Run(() =>
            {
                // PlainFile refuses links, but the user may choose one.
                var target = File.ResolveLinkTarget(file, returnFinalTarget: true)?.FullName ?? file;
                return AudioFiles.Open(name, PlainFile.Read(target));
            });
            return true;
        }
        catch (Exception fault)
        {
            // CheckError shows the exception in a dialog.
            var error = new InvalidDataException($"[{name}] can't be played. {fault.Message}");
            DialogUiManager.CheckError("Cannot use sound", () => throw error);
            return false;
        }
    }
}
