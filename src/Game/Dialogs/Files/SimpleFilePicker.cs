using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;
using Paths = System.IO.Path;

namespace Rollendra.Game.Dialogs;

/// <summary>A drop-down field with the files of one folder. Setting the value in code raises the event, too.</summary>
public sealed class SimpleFilePicker : Component, IView, IUiBinding<string?>
{
    /// <summary>Comma-separated patterns for file names, such as "*.png". Set them before <see cref="Path"/>.</summary>
    public string extensionFilter = "*";

    private Select<string?> select = null!;
    private string? path;

    /// <summary>The folder whose files are listed. Null if <see cref="Path"/> was last set to a folder that doesn't exist.</summary>
    private string? listedFolder;

    public event Action<string?>? OnValueChanged;

    public Select Field => select.Backing;

    /// <summary>The folder to list. If it is set to one that doesn't exist, the list is cleared and the old path is kept.</summary>
    public string? Path
    {
        get => path;
        set
        {
            listedFolder = Directory.Exists(value) ? value : null;
            path = listedFolder ?? path;
            var patterns = listedFolder is null ? [] : extensionFilter.Split(',', StringSplitOptions.TrimEntries);
            select.List.Value = [.. patterns.SelectMany(FileNamesMatching)];

            // Clear the chosen file unless the new folder contains a file of the same name.
            Value = select.Value.Value;
        }
    }

    /// <summary>Full path of the chosen file, or null if it no longer exists. Can also be set to a file name without a folder.</summary>
    public string? Value
    {
        get => FullPathOf(select.Value.Value);
        set => select.Value.Value = Paths.GetFileName(FullPathOf(value));
    }

    public string? File
    {
        get => Value;
        set => Value = value;
    }

    public void Refresh() => Path = path;

    void IView.Build()
    {
        select = this.AsRow(gap: 0).Add(View<Select>()).As<string?>();
        select.Value.OnValueChanged += _ => OnValueChanged?.Invoke(Value);
    }

    private IEnumerable<string?> FileNamesMatching(string pattern) =>
        Directory.GetFiles(listedFolder!, pattern).Select(Paths.GetFileName).Order(StringComparer.OrdinalIgnoreCase);

    /// <summary>Returns null if the file doesn't exist or isn't in the listed folder.</summary>
    private string? FullPathOf(string? name)
    {
        if (listedFolder is null || string.IsNullOrEmpty(name)) return null;
        var file = Paths.Combine(listedFolder, Paths.GetFileName(name));
        return Paths.Combine(listedFolder, name) == file && System.IO.File.Exists(file) ? file : null;
    }
}
