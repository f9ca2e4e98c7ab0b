using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Dialogs;

/// <summary>Shows a path, with keys that browse for another one and that clear it. What code sets raises nothing.</summary>
public sealed class EditorFilePicker : Component, IView, IUiBinding<string?>
{
    private TextBox textBox = null!;

    public EditorFilePicker() => Ask = AskDesktop;

    public event Action<string?>? OnValueChanged;

    /// <summary>A full path, or none.</summary>
    public string? Value { get; set => Change(ref field, value); }

    /// <summary>Paths within it are shown from there on, and browsing starts in it.</summary>
    public string? DefaultPath { get; set => Change(ref field, value); }

    public bool IsFolder { get; set; }

    /// <summary>The one extension that is offered; empty for all files.</summary>
    public string Filter { get; set; } = "";

    /// <summary>From the folder to start in to the chosen path. Tests answer in place of the desktop.</summary>
    internal Func<string, Task<string?>> Ask { get; set; }

    void IView.Build()
    {
        var look = UiTheme.Current;
        OldButton Key(string icon) => PushButton(icon, null, style: look.FieldText, radius: look.FieldRadius)
            .Square(look.FieldHeight + 4, look.FieldHeight - look.Lip);

        this.AsRow(look.Gap,
                textBox = TextBox.Framed(),
                Key(GoogleIcons.folder).Explained("Browse").Does(Browse),
                Key(GoogleIcons.close).Explained("Choose none").Does(() => Choose(null)))
            .Aligned(Corner.TopLeft);

        // Of a long path the file's name matters most.
        textBox.Label.Overflow = TextOverflow.CutStart;
    }

    private async Task Browse()
    {
        var start = string.IsNullOrEmpty(Value) ? DefaultPath : Value;
        ArgumentException.ThrowIfNullOrEmpty(start, nameof(DefaultPath));
        var chosen = await Ask(File.Exists(start) ? Path.GetDirectoryName(Path.GetFullPath(start))! : start);
        if (chosen is not null && IsAlive) Choose(Path.GetFullPath(chosen));
    }

    private Task<string?> AskDesktop(string start)
    {
        if (IsFolder) return Desktop.AskForFolder("Open Folder", start);
        var extension = Filter.TrimStart('*', '.');
        return Desktop.AskForFile("Open File", start, extension.Length == 0 ? [] : [new FileKind(extension.ToUpperInvariant(), extension)]);
    }

    private void Choose(string? path)
    {
        Value = path;
        OnValueChanged?.Invoke(path);
    }

    private void Change(ref string? field, string? value)
    {
        field = value;
        var isWithin = !string.IsNullOrEmpty(Value) && !string.IsNullOrEmpty(DefaultPath) && Value.IsSubPathOf(DefaultPath);
        textBox.Value = isWithin ? Path.GetRelativePath(DefaultPath!.NormalizePath(), Value!.NormalizePath()) : Value ?? "";
    }
}
