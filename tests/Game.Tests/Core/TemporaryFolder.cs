using Rollendra.Game.Core;

namespace Rollendra.Game.Tests.Core;

/// <summary>A folder that is gone after the test. Files are given and listed as "path=content".</summary>
public sealed class TemporaryFolder : IDisposable
{
    public string Path { get; } = Directory.CreateTempSubdirectory("rollendra").FullName;

    public string this[string path] => System.IO.Path.Combine(Path, path);

    public TemporaryFolder WithFiles(params string[] files)
    {
        foreach (var file in files)
        {
            var parts = file.Split('=', 2);
            var path = this[parts[0]];
            Directory.CreateDirectory(System.IO.Path.GetDirectoryName(path)!);
            File.WriteAllText(path, parts[1]);
        }

        return this;
    }

    /// <summary>Makes it a data folder with the campaign "Showcase", whose levels show each block.</summary>
    public TemporaryFolder WithShowcase()
    {
        Utils.CopyDirectory(System.IO.Path.Combine(AppContext.BaseDirectory, "Levels", "Showcase"), this["Campaigns/Showcase"]);
        return this;
    }

    public string[] Files(string below = "") =>
    [
        .. Directory.GetFiles(this[below], "*", SearchOption.AllDirectories)
            .Select(file => $"{System.IO.Path.GetRelativePath(this[below], file).Replace('\\', '/')}={File.ReadAllText(file)}")
            .Order(StringComparer.Ordinal),
    ];

    public void Dispose() => Directory.Delete(Path, recursive: true);
}
