using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Dialogs;

/// <summary>Shows a path, with buttons to choose another one and to clear it. Setting the value in code raises no event.</summary>
public sealed class EditorFilePicker : Component, IView, IUiBinding<string?>
{
    private TextBox textBox = null!;

    public EditorFilePicker() => Ask = AskDesktop;

    public event Action<string?>? OnValueChanged;

    /// <summary>A full path, or null.</summary>
    public string? Value { get; set => SetAndShowPath(ref field, value); }

    /// <summary>The folder in which the file dialog starts if no path is set. Paths inside this folder are shown relative to it.</summary>
    public string? DefaultPath { get; set => SetAndShowPath(ref field, value); }

    public bool IsFolder { get; set; }

    /// <summary>The extension of the files that can be chosen. Empty for all files.</summary>
    public string Filter { get; set; } = "";

    /// <summary>Opens a file dialog in the given folder, and returns the chosen path. Tests replace it.</summary>
    internal Func<string, Task<string?>> Ask { get; set; }

    void IView.Build()
    {
        var theme = UiTheme.Current;
        OldButton SmallButton(string icon) => PushButton(icon, null, style: theme.FieldText, radius: theme.FieldRadius)
            .SizedForIcon(theme.FieldHeight + 4, theme.FieldHeight - theme.Lip);

        this.AsRow(theme.Gap,
                textBox = TextBox.Framed(),
                SmallButton(GoogleIcons.folder).WithTooltip("Browse").WhenClicked(Browse),
                SmallButton(GoogleIcons.close).WithTooltip("Clear").WhenClicked(() => Choose(null)))
            .Aligned(Corner.TopLeft);

        // Cut off the start of long paths, because the file name at the end matters most.
        textBox.Label.Overflow = TextOverflow.CutStart;
    }

    private async Task Browse()
    {
        var start = string.IsNullOrEmpty(Value) ? DefaultPath : Value;
        ArgumentException.ThrowIfNullOrEmpty(start, nameof(DefaultPath));
        var startFolder = File.Exists(start) ? Path.GetDirectoryName(Path.GetFullPath(start))! : start;
        var chosen = await Ask(startFolder);
        if (chosen is not null && IsAlive) Choose(Path.GetFullPath(chosen));
    }

    private Task<string?> AskDesktop(string start)
    {
        if (IsFolder) return Desktop.AskForFolder("Open Folder", start);
        var extension = Filter.TrimStart('*', '.');
        FileKind[] kinds = extension.Length == 0 ? [] : [new FileKind(extension.ToUpperInvariant(), extension)];
        return Desktop.AskForFile("Open File", start, kinds);
    }

    private void Choose(string? path)
    {
        Value = path;
        OnValueChanged?.Invoke(path);
    }

    private void SetAndShowPath(ref string? field, string? value)
    {
        field = value;
        var isWithin = !string.IsNullOrEmpty(Value) && !string.IsNullOrEmpty(DefaultPath) && Value.IsSubPathOf(DefaultPath);
        textBox.Value = isWithin ? Path.GetRelativePath(DefaultPath!.NormalizePath(), Value!.NormalizePath()) : Value ?? "";
    }
}
