using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;
using Paths = System.IO.Path;

namespace Rollendra.Game.Dialogs;

/// <summary>Offers the files of one folder in a picker field. It announces also what code sets.</summary>
public sealed class SimpleFilePicker : Component, IView, IUiBinding<string?>
{
    /// <summary>Patterns of file names with commas between them; set them before the folder.</summary>
    public string extensionFilter = "*";

    private Select<string?> select = null!;
    private string? path;

    /// <summary>Whose files can be chosen: none while the folder that was asked for last doesn't exist.</summary>
    private string? offered;

    public event Action<string?>? OnValueChanged;

    public Select Field => select.Backing;

    /// <summary>Setting it reads the folder. One that doesn't exist only empties the list.</summary>
    public string? Path
    {
        get => path;
        set
        {
            offered = Directory.Exists(value) ? value : null;
            path = offered ?? path;
            var patterns = offered is null ? [] : extensionFilter.Split(',', StringSplitOptions.TrimEntries);
            select.List.Value = [.. patterns.SelectMany(NamesLike)];
            Value = select.Value.Value;
        }
    }

    /// <summary>The full path of the chosen file, as long as that exists. It is set by the file's name, or by that path.</summary>
    public string? Value
    {
        get => Find(select.Value.Value);
        set => select.Value.Value = Paths.GetFileName(Find(value));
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

    private IEnumerable<string?> NamesLike(string pattern) =>
        Directory.GetFiles(offered!, pattern).Select(Paths.GetFileName).Order(StringComparer.OrdinalIgnoreCase);

    /// <summary>None for a name that leads out of the folder.</summary>
    private string? Find(string? name)
    {
        if (offered is null || string.IsNullOrEmpty(name)) return null;
        var file = Paths.Combine(offered, Paths.GetFileName(name));
        return Paths.Combine(offered, name) == file && System.IO.File.Exists(file) ? file : null;
    }
}
